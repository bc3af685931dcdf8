import { expect, test } from "vitest";
import { axisMaximum } from "./axisMaximum";

test.each([
  [[0, 0], 1],
  [[7], 7],
  [[12, 3], 20],
  [[99], 100],
  [[100], 100],
  [[101], 200],
  [[45_000], 50_000],
  [[], 1],
])("the axis for %j ends at %i", (values, top) => expect(axisMaximum(values)).toBe(top));
