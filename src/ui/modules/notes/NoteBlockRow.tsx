import {
  ArrowDown,
  ArrowUp,
  EllipsisVertical,
  Heading,
  ListOrdered,
  type LucideIcon,
  Pilcrow,
  Plus,
  SquareCheck,
  Trash2,
} from "lucide-react";
import { type KeyboardEvent, memo } from "react";
import { type NoteBlockType, noteBlockTypes } from "@/contract/constants/notes";
import type { NoteBlock } from "@/contract/notes";
import {
  changeBlockType,
  createNextBlock,
  emptyBlock,
  insertBlockAfter,
  moveBlock,
  removeBlock,
} from "@/rules/notes/noteBlocks";
import type { NoteBlocks } from "@/ui/data/notes";
import { cn } from "@/ui/kit/cn";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/ui/kit/overlays/DropdownMenu";
import { RoundButton } from "@/ui/kit/RoundButton";

const BLOCK_TYPE_META: Record<NoteBlockType, { label: string; icon: LucideIcon }> = {
  paragraph: { label: "Paragraph", icon: Pilcrow },
  heading: { label: "Heading", icon: Heading },
  ordered: { label: "Ordered List", icon: ListOrdered },
  checklist: { label: "Checklist", icon: SquareCheck },
};

interface NoteBlockRowProps {
  block: NoteBlock;
  /** The number that is shown before an item of a numbered list. */
  number?: number;
  previousId?: string;
  nextId?: string;
  /** Changes the document. The block with the id `focusId` then gets the focus. */
  updateBlocks: (update: (blocks: NoteBlocks) => NoteBlocks, focusId?: string) => void;
}

/** At the start or end of a block's text, the arrow keys move to the block above or below. */
function moveToNeighbour(event: KeyboardEvent<HTMLTextAreaElement>): void {
  const { selectionStart, selectionEnd, value } = event.currentTarget;
  const isUp = event.key === "ArrowUp";
  if ((!isUp && event.key !== "ArrowDown") || event.shiftKey) return;
  const edge = isUp ? 0 : value.length;
  if (selectionStart !== edge || selectionEnd !== edge) return;
  const row = event.currentTarget.closest("li");
  const neighbour = (isUp ? row?.previousElementSibling : row?.nextElementSibling)?.querySelector("textarea");
  if (!neighbour) return;
  event.preventDefault();
  neighbour.focus();
  const cursor = isUp ? neighbour.value.length : 0;
  neighbour.setSelectionRange(cursor, cursor);
}

export const NoteBlockRow = memo(({ block, number, previousId, nextId, updateBlocks }: NoteBlockRowProps) => {
  const { id, type, text, checked = false } = block;
  const isOnlyBlock = !previousId && !nextId;
  const replaceBlock = (newBlock: NoteBlock, focusId?: string) =>
    updateBlocks((blocks) => blocks.map((other) => (other.id === id ? newBlock : other)), focusId);
  const addBlock = (newBlock: NoteBlock) =>
    updateBlocks((blocks) => insertBlockAfter(blocks, id, newBlock), newBlock.id);
  const deleteBlock = () => updateBlocks((blocks) => removeBlock(blocks, id), previousId ?? nextId);

  function onKeyDown(event: KeyboardEvent<HTMLTextAreaElement>) {
    // For scripts such as Devanagari, Enter may only confirm a word.
    if (event.nativeEvent.isComposing) return;
    if (event.key === "Enter" && !event.shiftKey) {
      event.preventDefault();
      addBlock(createNextBlock(block));
    } else if (event.key === "Backspace" && text === "" && !isOnlyBlock) {
      event.preventDefault();
      deleteBlock();
    } else moveToNeighbour(event);
  }

  return (
    <li className="group flex items-start gap-1 rounded-control [contain-intrinsic-height:28px] [content-visibility:auto] hover:bg-tint">
      <span className="flex shrink-0 pt-0.5 opacity-0 group-focus-within:opacity-100 group-hover:opacity-100 has-data-[state=open]:opacity-100">
        <RoundButton
          icon={Plus}
          size={24}
          iconSize={14}
          surface="bare"
          title="Add block below"
          aria-label="Add block below"
          onClick={() => addBlock(emptyBlock())}
        />
        <DropdownMenu>
          <DropdownMenuTrigger>
            <RoundButton
              icon={EllipsisVertical}
              size={24}
              iconSize={14}
              surface="bare"
              title="Block actions"
              aria-label="Block actions"
            />
          </DropdownMenuTrigger>
          <DropdownMenuContent align="start">
            <DropdownMenuLabel>Turn into</DropdownMenuLabel>
            {noteBlockTypes
              .filter((otherType) => otherType !== type)
              .map((otherType) => (
                <DropdownMenuItem
                  key={otherType}
                  icon={BLOCK_TYPE_META[otherType].icon}
                  onSelect={() => replaceBlock(changeBlockType(block, otherType), id)}
                >
                  {BLOCK_TYPE_META[otherType].label}
                </DropdownMenuItem>
              ))}
            <DropdownMenuSeparator />
            <DropdownMenuItem
              icon={ArrowUp}
              disabled={!previousId}
              onSelect={() => updateBlocks((blocks) => moveBlock(blocks, id, -1), id)}
            >
              Move up
            </DropdownMenuItem>
            <DropdownMenuItem
              icon={ArrowDown}
              disabled={!nextId}
              onSelect={() => updateBlocks((blocks) => moveBlock(blocks, id, 1), id)}
            >
              Move down
            </DropdownMenuItem>
            <DropdownMenuSeparator />
            <DropdownMenuItem icon={Trash2} danger onSelect={deleteBlock}>
              Delete
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
      </span>

      {number !== undefined && (
        <span className="min-w-6 shrink-0 pt-1 text-right font-mono text-subtle">{number}.</span>
      )}
      {type === "checklist" && (
        <Checkbox
          checked={checked}
          onCheckedChange={(isChecked) => replaceBlock({ ...block, checked: isChecked })}
          aria-label={text || "Checklist item"}
          className="mt-1.5 ml-1"
        />
      )}
      <textarea
        name={id}
        rows={1}
        aria-label={BLOCK_TYPE_META[type].label}
        placeholder={isOnlyBlock ? "Start typing your notes…" : undefined}
        value={text}
        onChange={({ target }) => replaceBlock({ ...block, text: target.value })}
        onKeyDown={onKeyDown}
        className={cn(
          "field-sizing-content min-w-0 flex-1 resize-none overflow-hidden rounded-control px-2 py-1 outline-none focus-visible:bg-tint",
          type === "heading" ? "font-bold text-primary text-title" : "text-body text-heading",
          checked && "text-faint line-through",
        )}
      />
    </li>
  );
});
