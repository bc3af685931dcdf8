import { expect, test } from "vitest";
import type { Shift } from "./choices/settings";
import { resolveShift, shiftDurationSeconds, shiftsOf } from "./shifts";

const shift = (id: string, startTime = "", endTime = "", isDefault = false): Shift => ({
  id,
  name: id,
  startTime,
  endTime,
  graceMinutes: 15,
  isDefault,
});

test.each([
  { from: "09:30", to: "18:30", hours: 9 },
  { from: "22:00", to: "06:00", hours: 8 },
  { from: "09:00", to: "09:00", hours: 24 },
])("a shift from $from to $to lasts $hours hours", ({ from, to, hours }) => {
  expect(shiftDurationSeconds(shift("any", from, to))).toBe(hours * 3600);
});

test("whoever has no shift of his own works the default one", () => {
  const early = shift("early");
  const general = shift("general", "", "", true);
  expect(resolveShift([early, general], "early")).toBe(early);
  expect(resolveShift([early, general], "abolished")).toBe(general);
  expect(resolveShift([early], null)).toBe(early);
  expect(resolveShift([], "early")).toBeUndefined();
});

test("the general shift keeps to the business hours until somebody defines its times or another one", () => {
  const hours = { start: "10:00", end: "19:00", graceMinutes: 5 };
  const general = shift("general", "09:30", "18:30", true);
  const early = shift("general", "08:00", "17:00", true);
  for (const untouched of [[], [general]]) {
    expect(shiftsOf(untouched, hours)).toMatchObject([
      { startTime: "10:00", endTime: "19:00", graceMinutes: 5 },
    ]);
  }
  const patient = { ...general, graceMinutes: 40 };
  for (const defined of [[early], [patient], [general, shift("night")]])
    expect(shiftsOf(defined, hours)).toBe(defined);
});
