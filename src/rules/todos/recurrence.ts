import type { TodoRecurrenceFrequency } from "@/contract/constants/todos";
import type { TodoRecurrence } from "@/contract/todos";
import { shiftMonth } from "@/rules/calendar/months";

/** The interval between two due dates. */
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

/** Whether a to-do has a `startDay`, the day of the month on which it is due. Daily and weekly to-dos have none. */
export const hasStartDay = (frequency: TodoRecurrenceFrequency): boolean => "months" in STEPS[frequency];

const toIsoDate = (date: Date) => date.toISOString().slice(0, 10);

/** Returns the date of a day of the month. Days after the month's end continue in the next month: 31 April is 1 May. */
function dateWithOverflow(month: string, day: number): string {
  const date = new Date(`${month}-01`);
  date.setUTCDate(day);
  return toIsoDate(date);
}

/** Returns the date of a day of the month, or the month's last day if the month is shorter. */
const dateWithinMonth = (month: string, day: number) =>
  [dateWithOverflow(month, day), dateWithOverflow(shiftMonth(month, 1), 0)].sort()[0];

/**
 * Returns the next due date of a recurring to-do, or undefined after its last occurrence. `occurrences` counts those
 * so far.
 */
export function nextDueDate(
  { enabled, frequency, startDay, endsType, endsDate, endsCount }: TodoRecurrence,
  dueDate: string,
  occurrences: number,
): string | undefined {
  if (!enabled || !frequency) return undefined;
  if (endsType === "after_n" && endsCount && occurrences >= endsCount) return undefined;
  const step = STEPS[frequency];
  const day = Number(dueDate.slice(8));
  const nextDate =
    "days" in step
      ? dateWithOverflow(dueDate.slice(0, 7), day + step.days)
      : dateWithinMonth(shiftMonth(dueDate, step.months), startDay ?? day);
  return endsType === "on_date" && endsDate && nextDate > endsDate ? undefined : nextDate;
}

/** The first due date of a to-do that was added without one. It is null if the recurrence has no start day. */
export function firstDueDate(
  { enabled, frequency, startDay }: Partial<TodoRecurrence>,
  today: string,
): string | null {
  return enabled && frequency && startDay && hasStartDay(frequency) ? nextStartDate(startDay, today) : null;
}

/** Returns the next date after today with this day of the month, or the last day of a shorter month. */
export function nextStartDate(startDay: number, today: string): string {
  const thisMonth = dateWithinMonth(today.slice(0, 7), startDay);
  return thisMonth > today ? thisMonth : dateWithinMonth(shiftMonth(today, 1), startDay);
}
