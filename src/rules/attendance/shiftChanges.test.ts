import { expect, test } from "vitest";
import type { Shift } from "@/contract/constants/settings";
import { mergeShiftChanges, withoutShift } from "./shiftChanges";

const shift = (id: string, changes: Partial<Shift> = {}): Shift => ({
  id,
  name: id,
  startTime: "09:30",
  endTime: "18:30",
  graceMinutes: 15,
  isDefault: false,
  ...changes,
});
const day = shift("day", { isDefault: true });
const [early, night] = [shift("early"), shift("night")];

test("merges the shift changes of two users", () => {
  const before = [day, early];
  const stored = [{ ...day, graceMinutes: 30 }, early, night];
  const started = { ...day, startTime: "08:30" };
  expect(mergeShiftChanges(stored, { before, after: [started, early, shift("noon")] })).toEqual([
    { ...started, graceMinutes: 30 },
    early,
    night,
    shift("noon"),
  ]);
  expect(mergeShiftChanges(stored, { before, after: withoutShift(before, "day") })).toEqual([
    { ...early, isDefault: true },
    night,
  ]);
  const added = { before, after: [...before, shift("noon", { graceMinutes: 5 })] };
  expect(mergeShiftChanges([...stored, shift("noon")], added)).toEqual([
    ...stored,
    shift("noon", { graceMinutes: 5 }),
  ]);
  // Another user has made the night shift the default. This user hasn't changed the default.
  const elsewhere = [{ ...day, isDefault: false }, early, { ...night, isDefault: true }];
  expect(mergeShiftChanges(elsewhere, { before, after: [started, early] })[2].isDefault).toBe(true);
});
