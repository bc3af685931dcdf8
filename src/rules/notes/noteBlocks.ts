import type { NoteBlockType } from "@/contract/constants/notes";
import type { NoteBlock } from "@/contract/notes";
import { isSameValue } from "@/rules/changes/mergeChanges";

type Blocks = readonly NoteBlock[];

export const emptyBlock = (type: NoteBlockType = "paragraph"): NoteBlock => ({
  id: crypto.randomUUID(),
  type,
  text: "",
  ...(type === "checklist" && { checked: false }),
});

/** The number before an item of a numbered list: any other block starts it anew. */
export function orderedIndexOf(blocks: Blocks, index: number): number {
  let first = index;
  while (blocks[first - 1]?.type === "ordered") first--;
  return index - first + 1;
}

export const insertBlockAfter = (blocks: Blocks, id: string, block: NoteBlock): Blocks =>
  blocks.flatMap((known) => (known.id === id ? [known, block] : known));

/** There is always something to type into. */
export function removeBlock(blocks: Blocks, id: string): Blocks {
  const left = blocks.filter((block) => block.id !== id);
  return left.length > 0 ? left : [emptyBlock()];
}

/** The block goes up or down by one place, as far as there is one. */
export function moveBlock(blocks: Blocks, id: string, by: 1 | -1): Blocks {
  const from = blocks.findIndex((block) => block.id === id);
  const neighbour = blocks[from + by];
  return neighbour ? blocks.with(from, neighbour).with(from + by, blocks[from]) : blocks;
}

/** Only an item of a checklist can be ticked. */
export const changeBlockType = ({ id, text, checked = false }: NoteBlock, type: NoteBlockType): NoteBlock =>
  type === "checklist" ? { id, type, text, checked } : { id, type, text };

/** What Enter begins after a block: a list goes on, a heading doesn't. */
export const createNextBlock = ({ type }: NoteBlock): NoteBlock =>
  emptyBlock(type === "heading" ? "paragraph" : type);

/**
 * What somebody has made of a document on two machines, in the order of the one `here`. A line that he has changed on
 * both stays twice, unless it says here all that it says there. `unanswered` lines were written here too, and may be
 * stored by now.
 */
export function mergeNoteBlocks(
  before: Blocks,
  here: Blocks,
  there: Blocks,
  unanswered: Blocks = [],
): NoteBlock[] {
  const [old, other] = [before, there].map((blocks) => new Map(blocks.map((block) => [block.id, block])));
  const isIn = (known: typeof old, block: NoteBlock) => isSameValue(known.get(block.id), block);
  for (const block of unanswered) if (isIn(other, block)) old.set(block.id, block);
  const kept = here.filter((block) => !isIn(old, block) || isIn(other, block));
  /** Each line with those that follow it there. */
  const rows = new Map(kept.map((block) => [block.id, [block]]));
  const first: NoteBlock[] = [];
  let row = first;
  for (const block of there) {
    const own = rows.get(block.id);
    row = own ?? row;
    if (isIn(old, block) || own?.[0].text.includes(block.text)) continue;
    row.push(own ? { ...block, id: crypto.randomUUID() } : block);
  }
  return [first, ...rows.values()].flat();
}
