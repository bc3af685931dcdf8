import type { ServiceDueTiming, ServiceFrequency } from "@/contract/constants/services";
import { financialYearOf, fyLabel } from "@/rules/calendar/financialYear";

/**
 * When the work of each period of a financial year is due. Days are texts such as "2026-05-07", so that page and
 * server compute the same ones, whatever time zone their machines run in.
 */

/** Days from the first of the month in which a period's work is due: past its end they count on into the next ones. */
export interface PeriodDays {
  startDay?: number;
  targetDueDay?: number;
  endDay?: number;
}

export const PERIOD_DAY_FIELDS = ["startDay", "targetDueDay", "endDay"] as const;
export type PeriodDayField = (typeof PERIOD_DAY_FIELDS)[number];

/** What a service says of its periods, or a client's own terms for it. */
export interface Recurrence extends PeriodDays {
  frequency?: ServiceFrequency | null;
  /** None reads as "After period ends". */
  dueTiming?: ServiceDueTiming;
}

export interface SchedulePeriod extends PeriodDays {
  /** "2026-04", "2026-Q1", "2026-H1" or "2026": what tasks, overrides and invoice lines name the period by. */
  key: string;
  /** "Apr 2026", "Q1 FY26-27 (Apr-Jun)" */
  periodLabel: string;
  /** "Filing for Apr-Jun 2026" */
  subLabel: string;
  /** The month in which its work is due: "2026-05". What is due on 31 April stays in April. */
  dueMonth: string;
  /** "May 2026" */
  dueInLabel: string;
  startDate: string;
  targetDate: string | null;
  endDate: string | null;
  /** Whether today lies in it. */
  isCurrent: boolean;
}

const MONTH_NAMES = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"];
const MONTHS_OF_PERIOD: Record<ServiceFrequency, number> = {
  Monthly: 1,
  Quarterly: 3,
  "Half Yearly": 6,
  Yearly: 12,
  "-": 0,
};
/** The last day that a period's work can begin or be due on. Returns of a whole year are due months after its end. */
export const maxPeriodDay = (frequency: ServiceFrequency | null | undefined): number =>
  frequency && MONTHS_OF_PERIOD[frequency] > 1 ? 366 : 31;
/** More than anybody means, and few enough for the calendar: a spreadsheet may bring any number. */
const FARTHEST_DAY = 100_000;

const twoDigits = (number: number) => String(number % 100).padStart(2, "0");

// A month is a running number here, its year times 12 included: adding months needs no care at the turn of the year.
const yearOf = (month: number) => Math.floor(month / 12);
const nameOf = (month: number) => MONTH_NAMES[month % 12];
const monthOf = (day: string) => Number(day.slice(0, 4)) * 12 + Number(day.slice(5, 7)) - 1;

function dayIn(month: number, day: number): string {
  // Every month has these. Dates are slow, and the years of 5,000 clients have a quarter of a million periods.
  if (day > 0 && day <= 28) return `${yearOf(month)}-${twoDigits((month % 12) + 1)}-${twoDigits(day)}`;
  const placed = Math.min(Math.max(day, -FARTHEST_DAY), FARTHEST_DAY);
  return new Date(Date.UTC(yearOf(month), month % 12, placed)).toISOString().slice(0, 10);
}

/** "May 2026" for a day or a month of it, "2026-05-07" or "2026-05". */
export const formatMonthKey = (month: string): string => `${nameOf(monthOf(month))} ${month.slice(0, 4)}`;

/** "May 7th, 2026" */
export function formatDate(day: string): string {
  const number = Number(day.slice(8));
  const isTeen = number > 10 && number < 14;
  const suffix = (!isTeen && ["", "st", "nd", "rd"][number % 10]) || "th";
  return `${nameOf(monthOf(day))} ${number}${suffix}, ${day.slice(0, 4)}`;
}

/** The period of a financial year from its first to its last month, by its name and what is filed for it. */
function namesOf(frequency: ServiceFrequency, year: number, index: number, first: number, last: number) {
  if (frequency === "Monthly") {
    const month = `${nameOf(last)} ${yearOf(last)}`;
    return { key: `${yearOf(last)}-${twoDigits((last % 12) + 1)}`, periodLabel: month, filed: month };
  }
  if (frequency === "Yearly") return { key: String(year), periodLabel: fyLabel(year), filed: fyLabel(year) };
  const part = `${frequency[0]}${index + 1}`;
  const months = `${nameOf(first)}-${nameOf(last)}`;
  return {
    key: `${year}-${part}`,
    periodLabel: `${part} FY${twoDigits(year)}-${twoDigits(year + 1)} (${months})`,
    filed: `${months} ${yearOf(last)}`,
  };
}

/**
 * The periods of the financial year that holds `today`, in order. A period's own days, found by its key, take the
 * place of the service's one by one.
 */
export function generateSchedule(
  { frequency, dueTiming, ...days }: Recurrence,
  today: string,
  overrides: ReadonlyMap<string, PeriodDays> = new Map(),
): SchedulePeriod[] {
  const length = frequency ? MONTHS_OF_PERIOD[frequency] : 0;
  if (!frequency || !length) return [];
  const year = financialYearOf(today);
  const april = year * 12 + 3;

  return Array.from({ length: 12 / length }, (_, index) => {
    const first = april + index * length;
    const last = first + length - 1;
    const { filed, ...names } = namesOf(frequency, year, index, first, last);
    const own = overrides.get(names.key);
    const startDay = own?.startDay ?? days.startDay;
    const targetDueDay = own?.targetDueDay ?? days.targetDueDay;
    const endDay = own?.endDay ?? days.endDay;
    const due = dueTiming === "Within period" ? last : last + 1;
    // Day 0 counts as none.
    const startDate = dayIn(due, startDay || 1);
    const targetDate = targetDueDay ? dayIn(due, targetDueDay) : null;
    const endDate = endDay ? dayIn(due, endDay) : null;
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
      isCurrent: monthOf(today) >= first && monthOf(today) <= last,
      // Spread first, these made it all fifteen times as slow.
      ...names,
    };
  });
}

/** A period's days under its key, as a service's schedule lists them. */
export const toScheduleOverride = ({ key, startDay, targetDueDay, endDay }: SchedulePeriod) => ({
  periodKey: key,
  startDay,
  targetDueDay,
  endDay,
});

/** The period that a key names. A monthly service has none that is called "2026-Q1". */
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

/** By when work is to be done, if a day says so. A period may have one of its own, which its task knows. */
export const deadlineOf = ({ targetDate, endDate }: WorkDates, task?: WorkDates): string | undefined =>
  task?.targetDate ?? targetDate ?? endDate ?? undefined;

/** When a period's work, or its task, is due. Without a deadline that is when it begins. */
export const dueDateOf = (work: WorkDates) => deadlineOf(work) ?? work.startDate;

/** Months before `activeFrom` were somebody else's. */
export const isBeforeEnrollment = (activeFrom: string | undefined, { dueMonth }: SchedulePeriod): boolean =>
  !!activeFrom && dueMonth < activeFrom.slice(0, 7);

/** The firm's own periods that have something to do with the month of `today`, those of the last financial year first. */
function periodsOfThisMonth(
  { activeFrom, ...rule }: Recurrence & { activeFrom?: string },
  today: string,
  overrides: ReadonlyMap<string, PeriodDays> | undefined,
  isMeant: (startMonth: number, dueMonth: number, thisMonth: number) => boolean,
): SchedulePeriod[] {
  const lastYear = `${financialYearOf(today) - 1}-04-01`;
  return [lastYear, today]
    .flatMap((day) => generateSchedule(rule, day, overrides))
    .filter((period) => isMeant(monthOf(period.startDate), monthOf(dueDateOf(period)!), monthOf(today)))
    .filter((period) => !isBeforeEnrollment(activeFrom, period));
}

/** The periods whose work is due in the month of `today`: March, the last quarter and the whole year are due in April. */
export const periodsDueThisMonth = (
  rule: Recurrence & { activeFrom?: string },
  today: string,
  overrides?: ReadonlyMap<string, PeriodDays>,
) => periodsOfThisMonth(rule, today, overrides, (_, due, now) => due === now);

/** With those whose work has begun by then: what is due on 31 July may want to be done from May on. */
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

/** What tells the task of one period from all others. */
export const periodTaskKey = (task: { clientId: string; serviceId?: string; periodKey?: string }): string =>
  `${task.clientId} ${task.serviceId} ${task.periodKey}`;

/** Whether the month in which a period's work was due is over. */
export function isLatePeriod(period: Parameters<typeof dueDateOf>[0], today: string): boolean {
  const due = dueDateOf(period);
  return due !== undefined && monthOf(due) < monthOf(today);
}

/** Clients agree on days, but when they count from is the service's: adds that to each enrolment. */
export function withDueTimings<Enrollment extends { serviceId: string }>(
  enrollments: readonly Enrollment[],
  services: readonly { id: string; dueTiming?: ServiceDueTiming }[],
): (Enrollment & Pick<Recurrence, "dueTiming">)[] {
  const timings = new Map(services.map(({ id, dueTiming }) => [id, dueTiming]));
  return enrollments.map((enrollment) => ({ ...enrollment, dueTiming: timings.get(enrollment.serviceId) }));
}
