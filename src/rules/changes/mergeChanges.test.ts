import { expect, test } from "vitest";
import { mergeChanges } from "./mergeChanges";

const lines = [
  { description: "Audit", price: 900 },
  { description: "Filing", price: 600, hsnSac: "" },
];
const [audit, filing] = lines;
const travel = { description: "Travel", price: 50 };

test.each<[what: string, before: unknown, mine: unknown, theirs: unknown, together: unknown]>([
  ["fields", { a: 1, b: 1, c: 1 }, { a: 2, b: 1, c: 1 }, { a: 1, b: 3, c: 1 }, { a: 2, b: 3, c: 1 }],
  ["an emptied field", { a: "x", b: "" }, { a: "", b: "" }, { a: "x", b: "y" }, { a: "", b: "y" }],
  ["removed and added names", ["a", "b"], ["b", "c"], ["a", "b", "d"], ["b", "d", "c"]],
  ["a name that both have added", ["a"], ["a", "b"], ["a", "b", "c"], ["a", "b", "c"]],
  [
    "a line's price and another line",
    lines,
    [{ ...audit, price: 950 }, filing],
    [...lines, travel],
    [{ ...audit, price: 950 }, filing, travel],
  ],
  [
    "two fields of a line",
    lines,
    [audit, { ...filing, price: 650 }],
    [audit, { ...filing, hsnSac: "99" }],
    [audit, { ...filing, price: 650, hsnSac: "99" }],
  ],
  ["a removed line and another one", lines, [filing], [...lines, travel], [filing, travel]],
  [
    "a new line whose save got no answer, and another user's",
    [{ key: "1", ...audit }],
    [
      { key: "1", ...audit },
      { key: "new", ...travel },
    ],
    [
      { key: "1", ...audit },
      { key: "2", id: "2", ...travel },
      { key: "3", ...filing },
    ],
    [
      { key: "1", ...audit },
      { key: "2", id: "2", ...travel },
      { key: "3", ...filing },
    ],
  ],
])("merges the changes of two users: %s", (_what, before, mine, theirs, together) => {
  expect(mergeChanges(before, mine, theirs)).toEqual({ value: together, conflicts: [] });
});

test("after conflicting changes, the user's own value is kept and the other user's value is reported", () => {
  const mine = [audit, { ...filing, price: 650 }];
  const value = { lines: mine, note: "Paid" };
  const theirs = (changed: object[]) =>
    mergeChanges({ lines, note: "" }, value, { lines: changed, note: "" });
  expect(theirs([audit, { ...filing, price: 700 }])).toEqual({
    value,
    conflicts: [{ path: "lines.1.price", theirs: 700 }],
  });
  expect(theirs([audit])).toEqual({ value, conflicts: [{ path: "lines.1", theirs: undefined }] });
});
