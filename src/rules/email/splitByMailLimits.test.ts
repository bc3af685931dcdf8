import { expect, test } from "vitest";
import { splitByMailLimits } from "./splitByMailLimits";

test("a mail takes ten files and 18 MB, and smaller files after one that is too large", () => {
  const sizes = (files: { size: number }[]) => files.map(({ size }) => size);
  const { accepted, omitted } = splitByMailLimits([{ size: 16e6 }, { size: 3e6 }, { size: 1e6 }]);
  expect([sizes(accepted), sizes(omitted)]).toEqual([[16e6, 1e6], [3e6]]);
  expect(splitByMailLimits(Array(12).fill({ size: 1 })).omitted).toHaveLength(2);
});
