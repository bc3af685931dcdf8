import { expect, test } from "vitest";
import { moveIdBefore, sortByIds } from "./categories";

test.each([
  ["up to the first", "C", "A", "CAB"],
  ["down to the next, which changes nothing", "A", "B", "ABC"],
  ["down to the last, which stays last", "A", "C", "BAC"],
  ["to its own place", "B", "B", "ABC"],
])("a category is moved %s", (_, moved, target, order) => {
  expect(moveIdBefore(["A", "B", "C"], moved, target).join("")).toBe(order);
});

test("new categories come last, and deleted ones are ignored", () => {
  const categories = [{ id: "new" }, { id: "A" }, { id: "C" }];
  expect(sortByIds(categories, ["C", "B", "A"]).map(({ id }) => id)).toEqual(["C", "A", "new"]);
});
