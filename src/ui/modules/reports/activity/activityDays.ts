import type { AuditLogEntry } from "@/contract/auditLog";
import { shiftDate, toLocalDay } from "@/ui/kit/dates";

export interface ActivityDay {
  /** "YYYY-MM-DD" on this machine's clock. */
  day: string;
  entries: AuditLogEntry[];
}

/** The entries, the latest first, under their days. */
export function byDay(entries: readonly AuditLogEntry[]): ActivityDay[] {
  const days: ActivityDay[] = [];
  for (const entry of entries) {
    const day = toLocalDay(entry.occurredAt);
    const last = days.at(-1);
    if (last?.day === day) last.entries.push(entry);
    else days.push({ day, entries: [entry] });
  }
  return days;
}

const otherDay = new Intl.DateTimeFormat("en-IN", {
  weekday: "short",
  day: "numeric",
  month: "short",
  year: "numeric",
  timeZone: "UTC",
});

/** "Today", "Yesterday", "Sat, 19 Dec, 2026". */
export function dayLabel(day: string, today: string): string {
  if (day === today) return "Today";
  return day === shiftDate(today, -1) ? "Yesterday" : otherDay.format(new Date(day));
}
