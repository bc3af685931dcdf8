import type { ServiceDueTiming, ServiceFrequency } from "@/contract/constants/services";
import { financialYearOf, fyLabel } from "@/rules/calendar/financialYear";

// Dates are texts such as "2026-05-07", so that renderer and server calculate the same ones in every time zone.

/**
 * Days, counted from the start of the month in which a period's work is due. Numbers after the month's end continue in
 * the next month: 31 April is 1 May.
 */
export interface PeriodDays {
  startDay?: number;
  targetDueDay?: number;
  endDay?: number;
}

export const PERIOD_DAY_FIELDS = ["startDay", "targetDueDay", "endDay"] as const;
export type PeriodDayField = (typeof PERIOD_DAY_FIELDS)[number];

/** The rule for a service's periods and their due dates. A client can have their own. */
export interface Recurrence extends PeriodDays {
  frequency?: ServiceFrequency | null;
  /** The default is "After period ends". */
  dueTiming?: ServiceDueTiming;
}

export interface SchedulePeriod extends PeriodDays {
  /** The period's key in tasks, overrides and invoice lines: "2026-04", "2026-Q1", "2026-H1" or "2026". */
  key: string;
  /** Such as "Apr 2026" or "Q1 FY26-27 (Apr-Jun)". */
  periodLabel: string;
  /** Such as "Filing for Apr-Jun 2026". */
  subLabel: string;
  /**
   * The month in which the work is due, such as "2026-05". If the target day is 31 and April has only 30 days, the
   * work still counts for April.
   */
  dueMonth: string;
  /** Such as "May 2026". */
  dueInLabel: string;
  startDate: string;
  targetDate: string | null;
  endDate: string | null;
  isCurrent: boolean;
}

const MONTH_NAMES = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"];
const PERIOD_MONTHS: Record<ServiceFrequency, number> = {
  Monthly: 1,
  Quarterly: 3,
  "Half Yearly": 6,
  Yearly: 12,
  "-": 0,
};
/**
 * The highest day that users can enter. Work for more than a month, such as a yearly return, can be due months later.
 */
export const maxPeriodDay = (frequency: ServiceFrequency | null | undefined): number =>
  frequency && PERIOD_MONTHS[frequency] > 1 ? 366 : 31;
/** An imported spreadsheet can contain any number, and `Date` fails for huge ones. */
const MAX_DAY_OFFSET = 100_000;

const twoDigits = (number: number) => String(number % 100).padStart(2, "0");

// Months are numbers here: the year times 12, plus the month from 0 to 11. So adding months also works across years.
const yearOf = (month: number) => Math.floor(month / 12);
const monthName = (month: number) => MONTH_NAMES[month % 12];
const toMonthNumber = (day: string) => Number(day.slice(0, 4)) * 12 + Number(day.slice(5, 7)) - 1;

/** Returns the date of a day. Days after the month's end continue in the next month: 31 April is 1 May. */
function dateInMonth(month: number, day: number): string {
  // `Date` is slow, and 5,000 clients have a quarter of a million periods a year. Every month has these days.
  if (day > 0 && day <= 28) return `${yearOf(month)}-${twoDigits((month % 12) + 1)}-${twoDigits(day)}`;
  const limitedDay = Math.min(Math.max(day, -MAX_DAY_OFFSET), MAX_DAY_OFFSET);
  return new Date(Date.UTC(yearOf(month), month % 12, limitedDay)).toISOString().slice(0, 10);
}

/** "May 2026" for "2026-05-07" or "2026-05". */
export const formatMonthKey = (month: string): string =>
  `${monthName(toMonthNumber(month))} ${month.slice(0, 4)}`;

/** "May 7th, 2026" for "2026-05-07". */
export function formatDate(day: string): string {
  const number = Number(day.slice(8));
  const isTeen = number > 10 && number < 14;
  const suffix = (!isTeen && ["", "st", "nd", "rd"][number % 10]) || "th";
  return `${monthName(toMonthNumber(day))} ${number}${suffix}, ${day.slice(0, 4)}`;
}

/** The key and the labels of the period from the month `first` to the month `last`. */
function periodLabels(frequency: ServiceFrequency, year: number, index: number, first: number, last: number) {
  if (frequency === "Monthly") {
    const month = `${monthName(last)} ${yearOf(last)}`;
    return { key: `${yearOf(last)}-${twoDigits((last % 12) + 1)}`, periodLabel: month, filed: month };
  }
  if (frequency === "Yearly") return { key: String(year), periodLabel: fyLabel(year), filed: fyLabel(year) };
  const part = `${frequency[0]}${index + 1}`;
  const months = `${monthName(first)}-${monthName(last)}`;
  return {
    key: `${year}-${part}`,
    periodLabel: `${part} FY${twoDigits(year)}-${twoDigits(year + 1)} (${months})`,
    filed: `${months} ${yearOf(last)}`,
  };
}

/**
 * The periods of the financial year that contains `today`. `overrides` can replace single days of a period, which is
 * found by its key.
 */
export function generateSchedule(
  { frequency, dueTiming, ...days }: Recurrence,
  today: string,
  overrides: ReadonlyMap<string, PeriodDays> = new Map(),
): SchedulePeriod[] {
  const monthCount = frequency ? PERIOD_MONTHS[frequency] : 0;
  if (!frequency || !monthCount) return [];
  const year = financialYearOf(today);
  const firstMonthOfYear = year * 12 + 3;

  return Array.from({ length: 12 / monthCount }, (_, index) => {
    const firstMonth = firstMonthOfYear + index * monthCount;
    const lastMonth = firstMonth + monthCount - 1;
    const { filed, ...names } = periodLabels(frequency, year, index, firstMonth, lastMonth);
    const override = overrides.get(names.key);
    const startDay = override?.startDay ?? days.startDay;
    const targetDueDay = override?.targetDueDay ?? days.targetDueDay;
    const endDay = override?.endDay ?? days.endDay;
    const dueMonthNumber = dueTiming === "Within period" ? lastMonth : lastMonth + 1;
    // Day 0 means that no day is set.
    const startDate = dateInMonth(dueMonthNumber, startDay || 1);
    const targetDate = targetDueDay ? dateInMonth(dueMonthNumber, targetDueDay) : null;
    const endDate = endDay ? dateInMonth(dueMonthNumber, endDay) : null;
    const isLater = (targetDueDay || endDay || 0) > 31;
    const dueMonth = ((isLater && (targetDate ?? endDate)) || startDate).slice(0, 7);
    return {
      subLabel: `Filing for ${filed}`,
      dueMonth,
      dueInLabel: formatMonthKey(dueMonth),
      startDay,
      targetDueDay,
      endDay,
      startDate,
      targetDate,
      endDate,
      isCurrent: toMonthNumber(today) >= firstMonth && toMonthNumber(today) <= lastMonth,
      // JavaScript engines create an object much faster if the spread comes last. At the start, it would make this
      // function 15 times slower.
      ...names,
    };
  });
}

export const toScheduleOverride = ({ key, startDay, targetDueDay, endDay }: SchedulePeriod) => ({
  periodKey: key,
  startDay,
  targetDueDay,
  endDay,
});

/** Finds a period by its key. Undefined if the key doesn't match the frequency: a monthly service has no "2026-Q1". */
export function findPeriod(
  rule: Recurrence,
  key: string,
  overrides?: ReadonlyMap<string, PeriodDays>,
): SchedulePeriod | undefined {
  if (!/^20\d\d/.test(key)) return undefined;
  const month = /^\d{4}-\d{2}$/.test(key) ? key : `${key.slice(0, 4)}-04`;
  return generateSchedule(rule, `${month}-01`, overrides).find((period) => period.key === key);
}

interface WorkDates {
  startDate?: string;
  targetDate?: string | null;
  endDate?: string | null;
}

/** The date by which work must be done, or undefined. A task's own target date replaces the period's. */
export const deadlineOf = ({ targetDate, endDate }: WorkDates, task?: WorkDates): string | undefined =>
  task?.targetDate ?? targetDate ?? endDate ?? undefined;

/** The due date of a period or task. Without a deadline, it is the start date. */
export const dueDateOf = (work: WorkDates) => deadlineOf(work) ?? work.startDate;

/** Whether the work was due before `activeFrom`, when the firm wasn't responsible for it yet. */
export const isBeforeEnrollment = (activeFrom: string | undefined, { dueMonth }: SchedulePeriod): boolean =>
  !!activeFrom && dueMonth < activeFrom.slice(0, 7);

/**
 * Returns those periods of the last and the current financial year for which `isIncluded` returns true. It gets the months in
 * which a period's work starts and is due, and the month of `today`.
 */
function periodsOfThisMonth(
  { activeFrom, ...rule }: Recurrence & { activeFrom?: string },
  today: string,
  overrides: ReadonlyMap<string, PeriodDays> | undefined,
  isIncluded: (startMonth: number, dueMonth: number, thisMonth: number) => boolean,
): SchedulePeriod[] {
  const lastYear = `${financialYearOf(today) - 1}-04-01`;
  return [lastYear, today]
    .flatMap((day) => generateSchedule(rule, day, overrides))
    .filter((period) =>
      isIncluded(toMonthNumber(period.startDate), toMonthNumber(dueDateOf(period)!), toMonthNumber(today)),
    )
    .filter((period) => !isBeforeEnrollment(activeFrom, period));
}

/**
 * The periods whose work is due in the month of `today`. In April, this includes March, the last quarter and the last
 * year.
 */
export const periodsDueThisMonth = (
  rule: Recurrence & { activeFrom?: string },
  today: string,
  overrides?: ReadonlyMap<string, PeriodDays>,
) => periodsOfThisMonth(rule, today, overrides, (_, due, now) => due === now);

/** The periods whose work is due in the month of `today`, or has started and is due later. */
export const periodsToDoThisMonth = (
  rule: Recurrence & { activeFrom?: string },
  today: string,
  overrides?: ReadonlyMap<string, PeriodDays>,
) =>
  periodsOfThisMonth(
    rule,
    today,
    overrides,
    (start, due, now) => due === now || (start <= now && now <= due),
  );

/** Identifies the task for one client, service and period. */
export const periodTaskKey = (task: { clientId: string; serviceId?: string; periodKey?: string }): string =>
  `${task.clientId} ${task.serviceId} ${task.periodKey}`;

/** Whether the month in which the work was due is over. */
export function isLatePeriod(period: Parameters<typeof dueDateOf>[0], today: string): boolean {
  const due = dueDateOf(period);
  return due !== undefined && toMonthNumber(due) < toMonthNumber(today);
}

/** Adds each service's due timing to its enrolments. Clients can have their own due days, but not their own timing. */
export function withDueTimings<Enrollment extends { serviceId: string }>(
  enrollments: readonly Enrollment[],
  services: readonly { id: string; dueTiming?: ServiceDueTiming }[],
): (Enrollment & Pick<Recurrence, "dueTiming">)[] {
  const timingByService = new Map(services.map(({ id, dueTiming }) => [id, dueTiming]));
  return enrollments.map((enrollment) => ({
    ...enrollment,
    dueTiming: timingByService.get(enrollment.serviceId),
  }));
}
