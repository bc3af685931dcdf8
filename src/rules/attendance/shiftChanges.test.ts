import { expect, test } from "vitest";
import type { Shift } from "@/contract/constants/settings";
import { mergeChanges } from "@/rules/changes/mergeChanges";
import { completeMergedShifts, withDefaultShift, withoutShift } from "./shiftChanges";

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
  const merge = (stored: Shift[], after: Shift[]) =>
    completeMergedShifts(stored, mergeChanges(before, after, stored).value as Shift[]);
  const stored = [{ ...day, graceMinutes: 30 }, early, night];
  const started = { ...day, startTime: "08:30" };
  expect(merge(stored, [started, early, shift("noon")])).toEqual([
    { ...started, graceMinutes: 30 },
    early,
    night,
    shift("noon"),
  ]);
  expect(merge(stored, withoutShift(before, "day"))).toEqual([{ ...early, isDefault: true }, night]);
  const added = [...before, shift("noon", { graceMinutes: 5 })];
  expect(merge([...stored, shift("noon")], added)).toEqual([...stored, shift("noon", { graceMinutes: 5 })]);
  // Another user has made the night shift the default. That counts unless this user has chosen another default too.
  const elsewhere = [{ ...day, isDefault: false }, early, { ...night, isDefault: true }];
  const findDefault = (shifts: Shift[]) => shifts.filter(({ isDefault }) => isDefault).map(({ id }) => id);
  expect(findDefault(merge(elsewhere, [started, early]))).toEqual(["night"]);
  expect(findDefault(merge(elsewhere, withDefaultShift(before, "early")))).toEqual(["early"]);
});
