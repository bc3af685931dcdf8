import { expect, test } from "vitest";
import type { NoteBlockType } from "@/contract/constants/notes";
import {
  changeBlockType,
  createNextBlock,
  emptyBlock,
  mergeNoteBlocks,
  moveBlock,
  orderedIndexOf,
  removeBlock,
} from "./noteBlocks";

const blocks = (...types: NoteBlockType[]) => types.map((type, id) => ({ id: `${id}`, type, text: "" }));

test("any other block restarts a numbered list", () => {
  const list = blocks("ordered", "ordered", "paragraph", "ordered");
  expect([0, 1, 3].map((index) => orderedIndexOf(list, index))).toEqual([1, 2, 1]);
});

test("blocks can be moved up and down, and a note always has a block", () => {
  const list = blocks("heading", "ordered");
  expect(moveBlock(list, "0", 1).map(({ id }) => id)).toEqual(["1", "0"]);
  expect(moveBlock(list, "0", -1)).toBe(list);
  expect(removeBlock(blocks("heading"), "0")).toMatchObject([{ type: "paragraph", text: "" }]);
});

test("only checklist items can be checked, and Enter continues a list but not a heading", () => {
  const ticked = { ...emptyBlock("checklist"), checked: true };
  expect(changeBlockType(ticked, "checklist").checked).toBe(true);
  const paragraph = changeBlockType(ticked, "paragraph");
  expect(paragraph).not.toHaveProperty("checked");
  expect(changeBlockType(paragraph, "checklist").checked).toBe(false);
  expect(createNextBlock(ticked)).toMatchObject({ type: "checklist", checked: false });
  expect(createNextBlock(emptyBlock("heading")).type).toBe("paragraph");
});

test.each([
  ["added", "a b", "a here b", "a there b", "a there here b"],
  ["changed or removed", "a b c", "a c", "a b c:paid", "a c:paid"],
  ["changed here and removed there, and the other way round", "a b", "a:here", "b:there", "b:there a:here"],
  ["changed on both", "a b", "a:here b", "a:there b", "a:here there b"],
  ["continued after a lost answer", "a", "a:bank,landlord", "a:bank", "a:bank,landlord"],
  ["edited after a lost answer", "a b", "a:Anoop b", "a:Anop b:x c", "a:Anoop b", "a:Anop b:x c"],
  ["moved", "a b", "b a", "a b there", "b there a"],
])("merges notes from two devices, with blocks %s", (_what, before, here, there, both, sent = "") => {
  const written = (lines: string) =>
    lines.split(" ").map((line) => {
      const [id, text = id] = line.split(":");
      return { id, type: "paragraph" as const, text };
    });
  const blocks = mergeNoteBlocks(written(before), written(here), written(there), written(sent));
  const texts = blocks.map(({ text }) => text);
  expect(texts).toEqual(written(both).map(({ text }) => text));
});
