import { expect, test } from "vitest";
import { scaleTop } from "./scaleTop";

test.each([
  [[0, 0], 1],
  [[7], 7],
  [[12, 3], 20],
  [[99], 100],
  [[100], 100],
  [[101], 200],
  [[45_000], 50_000],
  [[], 1],
])("a chart of %j ends at %i", (values, top) => expect(scaleTop(values)).toBe(top));
