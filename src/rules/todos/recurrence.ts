import type { TodoRecurrenceFrequency } from "@/contract/constants/todos";
import type { TodoRecurrence } from "@/contract/todos";
import { shiftMonth } from "@/rules/calendar/months";

/** How far it is from one to the next. */
const STEPS: Record<TodoRecurrenceFrequency, { days: number } | { months: number }> = {
  daily: { days: 1 },
  weekly: { days: 7 },
  monthly: { months: 1 },
  quarterly: { months: 3 },
  half_yearly: { months: 6 },
  yearly: { months: 12 },
  every_2_years: { months: 24 },
  every_3_years: { months: 36 },
};

/** Daily and weekly to-dos come back on no day of the month. */
export const hasStartDay = (frequency: TodoRecurrenceFrequency): boolean => "months" in STEPS[frequency];

const isoDay = (date: Date) => date.toISOString().slice(0, 10);

/** The day so many days after the last one of the month before: the 31st of a shorter month runs on into the next. */
function runningOn(month: string, day: number): string {
  const date = new Date(`${month}-01`);
  date.setUTCDate(day);
  return isoDay(date);
}

/** That day of a month, or the month's last. */
const dayWithin = (month: string, day: number) =>
  [runningOn(month, day), runningOn(shiftMonth(month, 1), 0)].sort()[0];

/** When a to-do that was due on a day comes again. Not at all once it was there so many times, or from its last day on. */
export function nextDueDate(
  { enabled, frequency, startDay, endsType, endsDate, endsCount }: TodoRecurrence,
  due: string,
  times: number,
): string | undefined {
  if (!enabled || !frequency) return undefined;
  if (endsType === "after_n" && endsCount && times >= endsCount) return undefined;
  const step = STEPS[frequency];
  const day = Number(due.slice(8));
  const next =
    "days" in step
      ? runningOn(due.slice(0, 7), day + step.days)
      : dayWithin(shiftMonth(due, step.months), startDay ?? day);
  return endsType === "on_date" && endsDate && next > endsDate ? undefined : next;
}

/** When a repeated to-do without a day of its own is due first: rare ones on their start day. */
export function firstDueDate(
  { enabled, frequency, startDay }: Partial<TodoRecurrence>,
  today: string,
): string | null {
  return enabled && frequency && startDay && hasStartDay(frequency) ? nextStartDate(startDay, today) : null;
}

/** The next time that a day of the month, or in a shorter month its last, comes round after today. */
export function nextStartDate(startDay: number, today: string): string {
  const thisMonth = dayWithin(today.slice(0, 7), startDay);
  return thisMonth > today ? thisMonth : dayWithin(shiftMonth(today, 1), startDay);
}
