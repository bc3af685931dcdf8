import { expect, test } from "vitest";
import { pageNumbers } from "./pageNumbers";

test.each([
  [0, 10, [0, 1, 2, 3, 4]],
  [2, 10, [0, 1, 2, 3, 4]],
  [5, 10, [3, 4, 5, 6, 7]],
  [9, 10, [5, 6, 7, 8, 9]],
  [1, 3, [0, 1, 2]],
  [0, 0, []],
])("at page index %i of %i pages, up to five pages can be selected", (current, pageCount, shown) => {
  expect(pageNumbers(current, pageCount)).toEqual(shown);
});
