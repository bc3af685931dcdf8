import { expect, test } from "vitest";
import { filesThatFit } from "./filesThatFit";

test("a mail takes ten files and 18 MB, and a small one still fits behind one that doesn't", () => {
  const sizes = (files: { size: number }[]) => files.map(({ size }) => size);
  const { fitting, left } = filesThatFit([{ size: 16e6 }, { size: 3e6 }, { size: 1e6 }]);
  expect([sizes(fitting), sizes(left)]).toEqual([[16e6, 1e6], [3e6]]);
  expect(filesThatFit(Array(12).fill({ size: 1 })).left).toHaveLength(2);
});
