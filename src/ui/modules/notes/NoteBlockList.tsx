import { useCallback, useLayoutEffect, useRef } from "react";
import { orderedIndexOf } from "@/rules/notes/noteBlocks";
import type { NoteBlocks } from "@/ui/data/notes";
import { NoteBlockRow } from "./NoteBlockRow";

interface NoteBlockListProps {
  blocks: NoteBlocks;
  onChange: (blocks: NoteBlocks) => void;
}

/** The editor for the blocks of the user's notes. */
export function NoteBlockList({ blocks, onChange }: NoteBlockListProps) {
  const listElement = useRef<HTMLOListElement>(null);
  const latestBlocks = useRef(blocks);
  /** The id of the block that gets the focus after the next render. */
  const nextFocusId = useRef<string>(undefined);
  useLayoutEffect(() => {
    latestBlocks.current = blocks;
    const textarea = listElement.current?.querySelector<HTMLTextAreaElement>(
      `[name="${nextFocusId.current}"]`,
    );
    nextFocusId.current = undefined;
    textarea?.focus();
    textarea?.setSelectionRange(textarea.value.length, textarea.value.length);
  }, [blocks]);

  // Must stay the same function. Otherwise, each change would render all rows again.
  const updateBlocks = useCallback(
    (update: (blocks: NoteBlocks) => NoteBlocks, focusId?: string) => {
      latestBlocks.current = update(latestBlocks.current);
      nextFocusId.current = focusId;
      onChange(latestBlocks.current);
    },
    [onChange],
  );

  return (
    <ol ref={listElement} className="border-faint border-t py-3 pr-5 pl-2">
      {blocks.map((block, index) => (
        <NoteBlockRow
          key={block.id}
          block={block}
          number={block.type === "ordered" ? orderedIndexOf(blocks, index) : undefined}
          previousId={blocks[index - 1]?.id}
          nextId={blocks[index + 1]?.id}
          updateBlocks={updateBlocks}
        />
      ))}
    </ol>
  );
}
