import { expect, test } from "vitest";
import { activeDurationLabel } from "./attendanceLabels";
import { dayOfNextPunch } from "./punches";

const at = (time: string) => new Date(`2027-01-${time}:00+05:30`).toISOString();
const day = (date: string, clockIn: string | null, clockOut: string | null = null) => ({
  date,
  clockIn: clockIn && at(clockIn),
  clockOut: clockOut && at(clockOut),
});

test.each([
  ["the first one today", day("06", null), day("05", "05T09:30", "05T18:30"), "06T09:30", "06"],
  ["the end of yesterday's night shift", day("06", null), day("05", "05T22:00"), "06T06:00", "05"],
  ["after a forgotten punch-out yesterday", day("06", null), day("05", "05T09:30"), "06T09:30", "06"],
  [
    "the end of today's shift, although yesterday's hasn't ended",
    day("06", "06T09:30"),
    day("05", "05T22:00"),
    "06T12:00",
    "06",
  ],
  ["on the first day", undefined, undefined, "06T09:30", undefined],
])("the next punch belongs to the right day: %s", (_when, today, yesterday, now, expected) => {
  expect(dayOfNextPunch(today, yesterday, Date.parse(at(now)))?.date).toBe(expected);
});

test.each([
  ["00h:00m", null, null, "06T12:00"],
  ["08h:05m", "06T09:30", "06T17:35", "06T20:00"],
  ["02h:30m", "06T09:30", null, "06T12:00"],
  ["00h:00m", "06T09:30", null, "06T09:00"],
  ["—", "05T09:30", null, "06T09:30"],
])("formats the time at work as %s", (expected, clockIn, clockOut, now) => {
  expect(activeDurationLabel(day("06", clockIn, clockOut), Date.parse(at(now)))).toBe(expected);
});
