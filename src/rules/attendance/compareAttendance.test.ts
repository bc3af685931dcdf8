import { expect, test } from "vitest";
import type { AttendanceStatus } from "@/contract/constants/attendance";
import { compareAttendance, formatDelta, formatDifference } from "./compareAttendance";

/** Creates attendance rows with these numbers of staff members. */
const roster = (onTime: number, late: number, away: number) => {
  const rows = (count: number, status: AttendanceStatus, clockIn: string | null) =>
    Array.from({ length: count }, () => ({ status, clockIn }));
  return [...rows(onTime, "present", "09:30"), ...rows(late, "late", "10:00"), ...rows(away, "absent", null)];
};

test.each([
  [
    "an ordinary day",
    roster(6, 2, 2),
    roster(3, 3, 4),
    ["10 +0.00% +0", "80 +33.33% +2", "6 +100.00% +3", "2 -33.33% -1"],
  ],
  [
    "the first day",
    roster(1, 0, 0),
    [],
    ["1 +100.00% +1", "100 +100.00% +1", "1 +100.00% +1", "0 +0.00% +0"],
  ],
])("compares attendance on %s with the day before", (_day, today, yesterday, expected) => {
  const figures = Object.values(compareAttendance(today, yesterday));
  expect(
    figures.map(
      ({ value, delta, difference }) => `${value} ${formatDelta(delta)} ${formatDifference(difference)}`,
    ),
  ).toEqual(expected.map((text) => `${text} vs yesterday`));
});
