import { expect, test } from "vitest";
import { type HueName, hueFor } from "./hues";

test("hueFor uses all eight hues about equally often", () => {
  const letters = [..."ABCDEFGHIJKLMNOPQRSTUVWXYZ"];
  const counts = new Map<HueName, number>();
  for (const initials of letters.flatMap((first) => letters.map((second) => first + second)))
    counts.set(hueFor(initials), (counts.get(hueFor(initials)) ?? 0) + 1);
  expect(counts.size).toBe(8);
  // There are 676 pairs of letters, so 84 for each hue would be an equal share.
  expect(Math.min(...counts.values())).toBeGreaterThan(60);
});
