import { shiftMonth } from "@/rules/calendar/months";
import { formatDayOfMonth, shiftDate } from "@/ui/kit/dates";

export const PERIOD_OPTIONS = ["Daily", "Weekly", "Monthly"] as const;
export type Period = (typeof PERIOD_OPTIONS)[number];

/** Returns the Monday. */
const startOfWeek = (day: string): string => shiftDate(day, -((new Date(day).getUTCDay() + 6) % 7));

const lastDayOfMonth = (month: string): string => shiftDate(`${shiftMonth(month, 1)}-01`, -1);

export function rangeFor(period: Period, day: string): { from: string; to: string } {
  if (period === "Daily") return { from: day, to: day };
  if (period === "Monthly") return { from: `${day.slice(0, 7)}-01`, to: lastDayOfMonth(day.slice(0, 7)) };
  const from = startOfWeek(day);
  return { from, to: shiftDate(from, 6) };
}

/** Returns the date one period later (1) or earlier (-1). A month after 31 January is the last day of February. */
export function shiftAnchor(period: Period, day: string, direction: 1 | -1): string {
  if (period !== "Monthly") return shiftDate(day, period === "Daily" ? direction : 7 * direction);
  const month = shiftMonth(day, direction);
  return [month + day.slice(7), lastDayOfMonth(month)].sort()[0];
}

export function listDays(from: string, to: string): string[] {
  const days = [from];
  while (days[days.length - 1] < to) days.push(shiftDate(from, days.length));
  return days;
}

/** "Jun 9 – Jun 15, 2025", or one day's date. */
export function formatRangeLabel(from: string, to: string): string {
  const end = `${formatDayOfMonth(to)}, ${to.slice(0, 4)}`;
  return from === to ? end : `${formatDayOfMonth(from)} – ${end}`;
}
