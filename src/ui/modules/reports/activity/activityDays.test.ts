import { expect, test } from "vitest";
import type { AuditLogEntry } from "@/contract/auditLog";
import { byDay, dayLabel } from "./activityDays";

test("days begin at midnight on this machine's clock, and are called as people do", () => {
  const at = (...moment: [day: number, hours: number, minutes: number]) =>
    ({ occurredAt: new Date(2027, 0, ...moment).toISOString() }) as AuditLogEntry;
  const days = byDay([at(1, 0, 10), at(1, 0, 0), at(0, 23, 59), at(-12, 9, 0)]);
  expect(days.map(({ day, entries }) => [dayLabel(day, "2027-01-01"), entries.length])).toEqual([
    ["Today", 2],
    ["Yesterday", 1],
    ["Sat, 19 Dec, 2026", 1],
  ]);
});
