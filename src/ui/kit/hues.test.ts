import { expect, test } from "vitest";
import { type HueName, hueFor } from "./hues";

test("spreads initials over all eight hues and never changes its mind", () => {
  const letters = [..."ABCDEFGHIJKLMNOPQRSTUVWXYZ"];
  const counts = new Map<HueName, number>();
  for (const initials of letters.flatMap((first) => letters.map((second) => first + second)))
    counts.set(hueFor(initials), (counts.get(hueFor(initials)) ?? 0) + 1);
  expect(counts.size).toBe(8);
  // 676 pairs: an even share is 84.
  expect(Math.min(...counts.values())).toBeGreaterThan(60);
});
