import { expect, test } from "vitest";
import type { AuditLogEntry } from "@/contract/auditLog";
import { dayLabel, groupEntriesByDay } from "./activityDays";

test("entries are grouped by local days, and today and yesterday have names", () => {
  const entryAt = (...time: [day: number, hours: number, minutes: number]) =>
    ({ occurredAt: new Date(2027, 0, ...time).toISOString() }) as AuditLogEntry;
  const days = groupEntriesByDay([
    entryAt(1, 0, 10),
    entryAt(1, 0, 0),
    entryAt(0, 23, 59),
    entryAt(-12, 9, 0),
  ]);
  expect(days.map(({ day, entries }) => [dayLabel(day, "2027-01-01"), entries.length])).toEqual([
    ["Today", 2],
    ["Yesterday", 1],
    ["Sat, 19 Dec, 2026", 1],
  ]);
});
