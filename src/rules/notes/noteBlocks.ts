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

/** The number shown before an item of a numbered list. Any other block in between restarts the numbering. */
export function orderedIndexOf(blocks: Blocks, index: number): number {
  let first = index;
  while (blocks[first - 1]?.type === "ordered") first--;
  return index - first + 1;
}

export const insertBlockAfter = (blocks: Blocks, id: string, block: NoteBlock): Blocks =>
  blocks.flatMap((known) => (known.id === id ? [known, block] : known));

/** Removes a block. If it was the last one, an empty paragraph replaces it, so the user can continue typing. */
export function removeBlock(blocks: Blocks, id: string): Blocks {
  const remaining = blocks.filter((block) => block.id !== id);
  return remaining.length > 0 ? remaining : [emptyBlock()];
}

/** Moves a block up (-1) or down (1). The first and last blocks stay in their place. */
export function moveBlock(blocks: Blocks, id: string, step: 1 | -1): Blocks {
  const from = blocks.findIndex((block) => block.id === id);
  const neighbour = blocks[from + step];
  return neighbour ? blocks.with(from, neighbour).with(from + step, blocks[from]) : blocks;
}

/** Changes a block's type. Only checklist items can be checked. */
export const changeBlockType = ({ id, text, checked = false }: NoteBlock, type: NoteBlockType): NoteBlock =>
  type === "checklist" ? { id, type, text, checked } : { id, type, text };

/** Creates the block that follows when the user presses Enter. A list continues, but a heading doesn't. */
export const createNextBlock = ({ type }: NoteBlock): NoteBlock =>
  emptyBlock(type === "heading" ? "paragraph" : type);

/**
 * Merges a note that the user has edited on two devices. If a block was changed on both, both versions are kept,
 * unless the edited text contains the stored one. `unanswered` contains the blocks of earlier saves that got no answer,
 * and may have been stored.
 */
export function mergeNoteBlocks(
  before: Blocks,
  edited: Blocks,
  stored: Blocks,
  unanswered: Blocks = [],
): NoteBlock[] {
  const [originalById, storedById] = [before, stored].map(
    (blocks) => new Map(blocks.map((block) => [block.id, block])),
  );
  const hasSameBlock = (blocksById: typeof originalById, block: NoteBlock) =>
    isSameValue(blocksById.get(block.id), block);
  for (const block of unanswered) if (hasSameBlock(storedById, block)) originalById.set(block.id, block);
  // Leaves out blocks that only the other device has changed or removed.
  const keptBlocks = edited.filter(
    (block) => !hasSameBlock(originalById, block) || hasSameBlock(storedById, block),
  );
  // Each of these blocks, followed by the blocks that the other device has added or changed after it.
  const blocksWithFollowers = new Map(keptBlocks.map((block) => [block.id, [block]]));
  const leadingBlocks: NoteBlock[] = [];
  let currentBlocks = leadingBlocks;
  for (const block of stored) {
    const ownBlocks = blocksWithFollowers.get(block.id);
    currentBlocks = ownBlocks ?? currentBlocks;
    if (hasSameBlock(originalById, block) || ownBlocks?.[0].text.includes(block.text)) continue;
    currentBlocks.push(ownBlocks ? { ...block, id: crypto.randomUUID() } : block);
  }
  return [leadingBlocks, ...blocksWithFollowers.values()].flat();
}
