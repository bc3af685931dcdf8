import { expect, test } from "vitest";
import type { Shift } from "./constants/settings";
import { applyBusinessHours, resolveShift, shiftDurationSeconds } from "./shifts";

const createShift = (id: string, startTime = "", endTime = "", isDefault = false): Shift => ({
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
  expect(shiftDurationSeconds(createShift("any", from, to))).toBe(hours * 3600);
});

test("staff members without a shift of their own have the default shift", () => {
  const early = createShift("early");
  const general = createShift("general", "", "", true);
  expect(resolveShift([early, general], "early")).toBe(early);
  expect(resolveShift([early, general], "abolished")).toBe(general);
  expect(resolveShift([early], null)).toBe(early);
  expect(resolveShift([], "early")).toBeUndefined();
});

test("the general shift follows the business hours until the firm changes it or adds another shift", () => {
  const hours = { start: "10:00", end: "19:00", graceMinutes: 5 };
  const general = createShift("general", "09:30", "18:30", true);
  const withOtherTimes = createShift("general", "08:00", "17:00", true);
  for (const unchanged of [[], [general]]) {
    expect(applyBusinessHours(unchanged, hours)).toMatchObject([
      { startTime: "10:00", endTime: "19:00", graceMinutes: 5 },
    ]);
  }
  const withLongerGrace = { ...general, graceMinutes: 40 };
  for (const changed of [[withOtherTimes], [withLongerGrace], [general, createShift("night")]])
    expect(applyBusinessHours(changed, hours)).toBe(changed);
});
