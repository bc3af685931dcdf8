import { expect, test } from "vitest";
import type { StageOption } from "@/contract/constants/settings";
import { addStage, applyStagePosition, moveStage, renameStage, reorderableRange } from "./stageList";

/** Creates a stage for each letter. Capital letters are pinned stages. */
const list = (labels: string): StageOption[] =>
  [...labels].map((label) => ({ label, color: "#5a6373", pinned: label < "a" }));
const labelsOf = (rows: readonly StageOption[]) => rows.map(({ label }) => label).join("");

test.each([
  ["PabcQR", "c", "a", "PcabQR"],
  ["PabcQR", "a", "c", "PbcaQR"],
  ["PabcQR", "a", "P", "PabcQR"],
  ["PabcQR", "Q", "a", "PabcQR"],
  ["PaQb", "b", "a", "PbaQ"],
  ["PaQb", "a", "Q", "PaQb"],
])("in the stages %s, dragging %s onto %s results in %s", (rows, label, target, expected) => {
  expect(labelsOf(moveStage(list(rows), label, target))).toBe(expected);
});

test.each([
  ["PabcQR", [1, 4]],
  ["PQ", [2, 2]],
  ["", [0, 0]],
])("in the stages %s, the range %o can be reordered", (rows, expected) => {
  expect(reorderableRange(list(rows))).toEqual(expected);
});

test("moving a stage keeps the stages that another user has added or deleted", () => {
  expect(labelsOf(applyStagePosition(list("PabcxQ"), "c", list("PcabQ")))).toBe("PcabxQ");
  expect(labelsOf(applyStagePosition(list("PabQ"), "c", list("PcabQ")))).toBe("PabQ");
  expect(labelsOf(applyStagePosition(list("PbcQ"), "b", list("PcabQ")))).toBe("PbcQ");
  expect(labelsOf(applyStagePosition(list("ab"), "b", list("ba")))).toBe("ba");
});

test("two stages can't have the same label", () => {
  expect(labelsOf(addStage(list("Pab"), "b"))).toBe("Pab");
  expect(addStage(list("Pab"), "c").at(-1)).toEqual({ label: "c", color: "#6b4fbb", pinned: false });
  expect(labelsOf(renameStage(list("Pab"), "a", "b"))).toBe("Pab");
  expect(labelsOf(renameStage(list("Pab"), "a", "c"))).toBe("Pcb");
});
