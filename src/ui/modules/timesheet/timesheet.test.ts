import { expect, test } from "vitest";
import {
  formatHoursAsClock,
  formatHoursLong,
  slotToLabel,
  slotToTimeString,
  timeToOffset,
} from "@/rules/timesheet/timeSlots";
import { daysFrom, formatRangeLabel, type Period, rangeFor, shiftAnchor } from "./timesheetRange";

test.each<[Period, string, string]>([
  ["Daily", "2025-06-11", "Jun 11, 2025"],
  ["Weekly", "2025-06-11", "Jun 9 – Jun 15, 2025"],
  ["Weekly", "2025-06-15", "Jun 9 – Jun 15, 2025"],
  ["Weekly", "2026-01-01", "Dec 29 – Jan 4, 2026"],
  ["Monthly", "2028-02-10", "Feb 1 – Feb 29, 2028"],
])("%s, %s lies within %s", (period, day, label) => {
  const { from, to } = rangeFor(period, day);
  expect(formatRangeLabel(from, to)).toBe(label);
});

test("a month's last day stays in the next month, and a week has seven days", () => {
  expect(shiftAnchor("Monthly", "2026-01-31", 1)).toBe("2026-02-28");
  expect(shiftAnchor("Monthly", "2026-03-31", -1)).toBe("2026-02-28");
  expect(shiftAnchor("Monthly", "2026-01-05", -1)).toBe("2025-12-05");
  expect(shiftAnchor("Weekly", "2026-03-02", -1)).toBe("2026-02-23");
  expect(daysFrom("2026-02-27", "2026-03-01")).toEqual(["2026-02-27", "2026-02-28", "2026-03-01"]);
});

test.each([
  [0, "00:00", "12:00 AM"],
  [37, "09:15", "9:15 AM"],
  [48, "12:00", "12:00 PM"],
  [53, "13:15", "1:15 PM"],
  [96, "23:59", "12:00 AM"],
])("slot %i begins at %s, which reads %s", (slot, time, label) => {
  expect([slotToTimeString(slot), slotToLabel(slot)]).toEqual([time, label]);
});

test.each([
  [7.75, "07:45", "7h 45m"],
  [-1.5, "-01:30", "−1h 30m"],
  [1.9999, "02:00", "2h 00m"],
  [270, "270:00", "270h 00m"],
])("%d hours read %s and %s", (hours, clock, long) => {
  expect([formatHoursAsClock(hours), formatHoursLong(hours)]).toEqual([clock, long]);
});

test("a punch that is missing has no place on the day", () => {
  expect(timeToOffset(null)).toBeUndefined();
  expect(timeToOffset(new Date(2026, 0, 5, 9, 30).toISOString())).toBe(9.5);
});
