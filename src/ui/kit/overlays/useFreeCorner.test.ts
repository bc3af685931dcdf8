import { expect, test } from "vitest";
import { findFreeCorner } from "./useFreeCorner";

const box = (left: number, right: number, top: number, bottom = top + 50) => ({ left, right, top, bottom });
const pager = box(100, 940, 490);
const signIn = box(600, 936, 409, 443);

test.each([
  ["nothing in the way", 60, [], [], { right: 20, bottom: 20 }],
  ["a pager", 60, [pager], [], { right: 20, bottom: 80 }],
  ["buttons only at the left", 60, [box(0, 500, 500)], [], { right: 20, bottom: 20 }],
  ["a dialog's buttons that end beside the toasts", 60, [box(200, 580, 500)], [], { right: 20, bottom: 20 }],
  ["a dialog's buttons above a pager", 60, [box(200, 760, 380), pager], [], { right: 20, bottom: 190 }],
  [
    "lower toasts, and the same buttons and pager",
    30,
    [box(200, 760, 380), pager],
    [],
    { right: 20, bottom: 80 },
  ],
  ["a button that ends above the toasts", 60, [], [signIn], { right: 20, bottom: 20 }],
  ["a button that the toasts would cover", 120, [], [signIn], { right: 370, bottom: 20 }],
  ["a button with no room beside it", 120, [], [box(300, 660, 409)], { right: 20, bottom: 161 }],
])("finds a free place for the toasts, with %s", (_, height, footers, buttons, corner) =>
  expect(findFreeCorner({ width: 360, height }, footers, buttons, { width: 960, height: 560 })).toEqual(
    corner,
  ),
);
