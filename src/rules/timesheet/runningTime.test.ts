import { expect, test } from "vitest";
import { formatRunningTime } from "./runningTime";

test("a running time can be longer than a day, but not negative", () => {
  expect([90_999, 30 * 3_600_000, -5000].map(formatRunningTime)).toEqual([
    "00:01:30",
    "30:00:00",
    "00:00:00",
  ]);
});
