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
  /** Its place in a numbered list. */
  number?: number;
  /** The blocks around it. */
  before?: string;
  after?: string;
  /** With the block that gets the focus. */
  change: (next: (blocks: NoteBlocks) => NoteBlocks, focused?: string) => void;
}

/** The arrow keys leave a line at its ends, as in any text. */
function leaveLine(event: KeyboardEvent<HTMLTextAreaElement>): void {
  const { selectionStart, selectionEnd, value } = event.currentTarget;
  const isUp = event.key === "ArrowUp";
  if ((!isUp && event.key !== "ArrowDown") || event.shiftKey) return;
  const end = isUp ? 0 : value.length;
  if (selectionStart !== end || selectionEnd !== end) return;
  const line = event.currentTarget.closest("li");
  const neighbour = (isUp ? line?.previousElementSibling : line?.nextElementSibling)?.querySelector(
    "textarea",
  );
  if (!neighbour) return;
  event.preventDefault();
  neighbour.focus();
  const caret = isUp ? neighbour.value.length : 0;
  neighbour.setSelectionRange(caret, caret);
}

export const NoteBlockRow = memo(({ block, number, before, after, change }: NoteBlockRowProps) => {
  const { id, type, text, checked = false } = block;
  const isOnly = !before && !after;
  const replace = (next: NoteBlock, focused?: string) =>
    change((blocks) => blocks.map((known) => (known.id === id ? next : known)), focused);
  const add = (next: NoteBlock) => change((blocks) => insertBlockAfter(blocks, id, next), next.id);
  const remove = () => change((blocks) => removeBlock(blocks, id), before ?? after);

  function pressKey(event: KeyboardEvent<HTMLTextAreaElement>) {
    // The Enter that ends a word of another script is no new line.
    if (event.nativeEvent.isComposing) return;
    if (event.key === "Enter" && !event.shiftKey) {
      event.preventDefault();
      add(createNextBlock(block));
    } else if (event.key === "Backspace" && text === "" && !isOnly) {
      event.preventDefault();
      remove();
    } else leaveLine(event);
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
          onClick={() => add(emptyBlock())}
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
              .filter((other) => other !== type)
              .map((other) => (
                <DropdownMenuItem
                  key={other}
                  icon={BLOCK_TYPE_META[other].icon}
                  onSelect={() => replace(changeBlockType(block, other), id)}
                >
                  {BLOCK_TYPE_META[other].label}
                </DropdownMenuItem>
              ))}
            <DropdownMenuSeparator />
            <DropdownMenuItem
              icon={ArrowUp}
              disabled={!before}
              onSelect={() => change((blocks) => moveBlock(blocks, id, -1), id)}
            >
              Move up
            </DropdownMenuItem>
            <DropdownMenuItem
              icon={ArrowDown}
              disabled={!after}
              onSelect={() => change((blocks) => moveBlock(blocks, id, 1), id)}
            >
              Move down
            </DropdownMenuItem>
            <DropdownMenuSeparator />
            <DropdownMenuItem icon={Trash2} danger onSelect={remove}>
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
          onCheckedChange={(next) => replace({ ...block, checked: next })}
          aria-label={text || "Checklist item"}
          className="mt-1.5 ml-1"
        />
      )}
      <textarea
        name={id}
        rows={1}
        aria-label={BLOCK_TYPE_META[type].label}
        placeholder={isOnly ? "Start typing your notes…" : undefined}
        value={text}
        onChange={({ target }) => replace({ ...block, text: target.value })}
        onKeyDown={pressKey}
        className={cn(
          "field-sizing-content min-w-0 flex-1 resize-none overflow-hidden rounded-control px-2 py-1 outline-none focus-visible:bg-tint",
          type === "heading" ? "font-bold text-primary text-title" : "text-body text-heading",
          checked && "text-faint line-through",
        )}
      />
    </li>
  );
});
