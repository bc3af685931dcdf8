import { expect, test } from "vitest";
import { buildGrid } from "./buildGrid";

test.each([
  ["2026-02", "2026-02-01", "2026-03-14"],
  ["2026-05", "2026-04-26", "2026-06-06"],
  ["2027-01", "2026-12-27", "2027-02-06"],
])("the calendar of %s has six weeks from %s to %s", (month, first, last) => {
  const days = buildGrid(month);
  expect(days).toHaveLength(42);
  expect([days[0], days[41]]).toEqual([first, last]);
});
