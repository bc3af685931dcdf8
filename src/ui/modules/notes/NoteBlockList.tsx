import { useCallback, useLayoutEffect, useRef } from "react";
import { orderedIndexOf } from "@/rules/notes/noteBlocks";
import type { NoteBlocks } from "@/ui/data/notes";
import { NoteBlockRow } from "./NoteBlockRow";

interface NoteBlockListProps {
  blocks: NoteBlocks;
  onChange: (blocks: NoteBlocks) => void;
}

/** The lines of a document, each changed in its place. */
export function NoteBlockList({ blocks, onChange }: NoteBlockListProps) {
  const list = useRef<HTMLOListElement>(null);
  const latest = useRef(blocks);
  /** The block that gets the focus once it is drawn. */
  const wanted = useRef<string>(undefined);
  useLayoutEffect(() => {
    latest.current = blocks;
    const text = list.current?.querySelector<HTMLTextAreaElement>(`[name="${wanted.current}"]`);
    wanted.current = undefined;
    text?.focus();
    text?.setSelectionRange(text.value.length, text.value.length);
  }, [blocks]);

  // The same at each drawing, so that only the lines that changed are drawn again.
  const change = useCallback(
    (next: (blocks: NoteBlocks) => NoteBlocks, focused?: string) => {
      latest.current = next(latest.current);
      wanted.current = focused;
      onChange(latest.current);
    },
    [onChange],
  );

  return (
    <ol ref={list} className="border-faint border-t py-3 pr-5 pl-2">
      {blocks.map((block, index) => (
        <NoteBlockRow
          key={block.id}
          block={block}
          number={block.type === "ordered" ? orderedIndexOf(blocks, index) : undefined}
          before={blocks[index - 1]?.id}
          after={blocks[index + 1]?.id}
          change={change}
        />
      ))}
    </ol>
  );
}
