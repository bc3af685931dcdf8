import { expect, test } from "vitest";
import {
  formatHoursAsClock,
  formatHoursLong,
  slotToLabel,
  slotToTimeString,
  timeToOffset,
} from "./timeSlots";

test.each([
  [0, "00:00", "12:00 AM"],
  [37, "09:15", "9:15 AM"],
  [48, "12:00", "12:00 PM"],
  [53, "13:15", "1:15 PM"],
  [96, "23:59", "12:00 AM"],
])("slot %i starts at %s, with the label %s", (slot, time, label) => {
  expect([slotToTimeString(slot), slotToLabel(slot)]).toEqual([time, label]);
});

test.each([
  [7.75, "07:45", "7h 45m"],
  [-1.5, "-01:30", "−1h 30m"],
  [1.9999, "02:00", "2h 00m"],
  [270, "270:00", "270h 00m"],
])("formats %d hours as %s and %s", (hours, clock, long) => {
  expect([formatHoursAsClock(hours), formatHoursLong(hours)]).toEqual([clock, long]);
});

test("a punch is shown at India's time", () => {
  expect(timeToOffset("2026-01-05T04:00:00.000Z")).toBe(9.5);
});
