import { expect, test } from "vitest";
import { formatRangeLabel, listDays, type Period, rangeFor, shiftAnchor } from "./timesheetRange";

test.each<[Period, string, string]>([
  ["Daily", "2025-06-11", "Jun 11, 2025"],
  ["Weekly", "2025-06-11", "Jun 9 – Jun 15, 2025"],
  ["Weekly", "2025-06-15", "Jun 9 – Jun 15, 2025"],
  ["Weekly", "2026-01-01", "Dec 29 – Jan 4, 2026"],
  ["Monthly", "2028-02-10", "Feb 1 – Feb 29, 2028"],
])("the %s period of %s is %s", (period, day, label) => {
  const { from, to } = rangeFor(period, day);
  expect(formatRangeLabel(from, to)).toBe(label);
});

test("switching the period moves the date by a month or a week, and at most to the end of the month", () => {
  expect(shiftAnchor("Monthly", "2026-01-31", 1)).toBe("2026-02-28");
  expect(shiftAnchor("Monthly", "2026-03-31", -1)).toBe("2026-02-28");
  expect(shiftAnchor("Monthly", "2026-01-05", -1)).toBe("2025-12-05");
  expect(shiftAnchor("Weekly", "2026-03-02", -1)).toBe("2026-02-23");
  expect(listDays("2026-02-27", "2026-03-01")).toEqual(["2026-02-27", "2026-02-28", "2026-03-01"]);
});
