import type { AuditLogEntry } from "@/contract/auditLog";
import { shiftDate, toLocalDay } from "@/ui/kit/dates";

export interface ActivityDay {
  /** The date in the local time zone, as "YYYY-MM-DD". */
  day: string;
  entries: AuditLogEntry[];
}

/** Groups entries by their day. The entries must be sorted by time. */
export function groupEntriesByDay(entries: readonly AuditLogEntry[]): ActivityDay[] {
  const days: ActivityDay[] = [];
  for (const entry of entries) {
    const day = toLocalDay(entry.occurredAt);
    const last = days.at(-1);
    if (last?.day === day) last.entries.push(entry);
    else days.push({ day, entries: [entry] });
  }
  return days;
}

const dateFormat = new Intl.DateTimeFormat("en-IN", {
  weekday: "short",
  day: "numeric",
  month: "short",
  year: "numeric",
  timeZone: "UTC",
});

/** "Today", "Yesterday" or "Sat, 19 Dec, 2026". */
export function dayLabel(day: string, today: string): string {
  if (day === today) return "Today";
  return day === shiftDate(today, -1) ? "Yesterday" : dateFormat.format(new Date(day));
}
