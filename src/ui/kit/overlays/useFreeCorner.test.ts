import { expect, test } from "vitest";
import { freeBottom } from "./useFreeCorner";

const footer = (left: number, right: number, top: number) => ({ left, right, top, bottom: top + 50 });
const pager = footer(100, 940, 490);

test.each([
  ["nothing", 60, [], 20],
  ["a pager", 60, [pager], 80],
  ["buttons at the left alone", 60, [footer(0, 500, 500)], 20],
  ["a dialog's buttons that end beside it", 60, [footer(200, 580, 500)], 20],
  ["a dialog's buttons above a pager", 60, [footer(200, 760, 380), pager], 190],
  ["the same, which a lower box doesn't reach", 30, [footer(200, 760, 380), pager], 80],
])("above %s", (_, height, footers, bottom) =>
  expect(freeBottom({ left: 580, right: 940, height }, footers, 560)).toBe(bottom),
);
