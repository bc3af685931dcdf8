import { expect, test } from "vitest";
import { formatRunningTime } from "./runningTime";

test("a running time counts hours past a day, and never backwards", () => {
  expect([90_999, 30 * 3_600_000, -5000].map(formatRunningTime)).toEqual([
    "00:01:30",
    "30:00:00",
    "00:00:00",
  ]);
});
