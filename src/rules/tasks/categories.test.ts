import { expect, test } from "vitest";
import { moveIdBefore, sortByIds } from "./categories";

test.each([
  ["up onto the first", "C", "A", "CAB"],
  ["down onto the next, which changes nothing", "A", "B", "ABC"],
  ["down onto the last, above which it stops", "A", "C", "BAC"],
  ["onto itself", "B", "B", "ABC"],
])("a category is moved %s", (_, moved, target, order) => {
  expect(moveIdBefore(["A", "B", "C"], moved, target).join("")).toBe(order);
});

test("a category that was added meanwhile comes last, and one that is gone leaves no gap", () => {
  const categories = [{ id: "new" }, { id: "A" }, { id: "C" }];
  expect(sortByIds(categories, ["C", "B", "A"]).map(({ id }) => id)).toEqual(["C", "A", "new"]);
});
