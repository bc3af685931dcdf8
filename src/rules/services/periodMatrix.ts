import type { ClientServiceEnrollment } from "@/contract/clientServiceEnrollments";
import type { ServiceDueTiming } from "@/contract/constants/services";
import type { Task } from "@/contract/tasks";
import {
  deadlineOf,
  formatMonthKey,
  generateSchedule,
  isBeforeEnrollment,
  periodTaskKey,
  type SchedulePeriod,
} from "./schedule";

/** The frequencies of recurring services, in the order in which they are shown. */
export const ALL_FREQUENCIES = ["Monthly", "Quarterly", "Half Yearly", "Yearly"] as const;
export type Cadence = (typeof ALL_FREQUENCIES)[number];
export type CadenceFilter = Cadence | "all";

export const CADENCE_TABS: { id: CadenceFilter; label: string }[] = [
  { id: "all", label: "All" },
  { id: "Monthly", label: "Monthly" },
  { id: "Quarterly", label: "Quarterly" },
  { id: "Half Yearly", label: "Half-Yearly" },
  { id: "Yearly", label: "Yearly" },
];

const TONE_BY_FREQUENCY = {
  Monthly: "brand",
  Quarterly: "warning",
  "Half Yearly": "brand",
  Yearly: "warning",
} as const;

/** A client's enrolment for a recurring service. */
export interface RecurringEnrollment extends ClientServiceEnrollment {
  /** The ids of the client and the service. */
  id: string;
  clientId: string;
  frequency: Cadence;
  dueTiming?: ServiceDueTiming;
}

const isCadence = (frequency: string | undefined): frequency is Cadence =>
  ALL_FREQUENCIES.some((cadence) => cadence === frequency);

/** Returns the enabled enrolments for recurring services. */
export const recurringEnrollments = <
  Enrollment extends ClientServiceEnrollment & Pick<RecurringEnrollment, "clientId" | "dueTiming">,
>(
  enrollments: readonly Enrollment[],
): (Enrollment & RecurringEnrollment)[] =>
  enrollments.flatMap((enrollment) => {
    const { enabled, frequency, clientId, serviceId } = enrollment;
    return enabled && isCadence(frequency)
      ? [{ ...enrollment, frequency, id: `${clientId} ${serviceId}` }]
      : [];
  });

/** Such as "Apr 2026", "Q1 (Apr-Jun 2026)", "H2 (Oct-Mar 2027)" or "FY 2026-27". */
export const periodColumnLabel = ({ key, periodLabel, subLabel }: SchedulePeriod): string =>
  /[QH]\d$/.test(key) ? `${key.slice(-2)} (${subLabel.replace("Filing for ", "")})` : periodLabel;

export const periodsOfYear = (rule: Parameters<typeof generateSchedule>[0], year: number): SchedulePeriod[] =>
  generateSchedule(rule, `${year}-04-01`);

/** The rows of a matrix, sorted by frequency, with a group of columns for each frequency that has rows. */
export function buildCadenceData<Enrollment extends RecurringEnrollment>(
  enrollments: readonly Enrollment[],
  year: number,
  filter: CadenceFilter,
) {
  const cadences = ALL_FREQUENCIES.filter((cadence) => filter === "all" || filter === cadence)
    .map((cadence) => ({ cadence, rows: enrollments.filter(({ frequency }) => frequency === cadence) }))
    .filter(({ rows }) => rows.length > 0);
  return {
    groups: cadences.map(({ cadence }) => ({
      label: cadence,
      tone: TONE_BY_FREQUENCY[cadence],
      columns: periodsOfYear({ frequency: cadence }, year).map((period) => ({
        key: period.key,
        label: periodColumnLabel(period),
        width: cadence === "Monthly" ? 96 : 190,
      })),
    })),
    rows: cadences.flatMap(({ rows }) => rows),
  };
}

/** The month from which the firm is responsible for the service, such as "Jul 2026", or the year's first period. */
export const activeFromLabel = ({ activeFrom, frequency }: RecurringEnrollment, year: number): string =>
  activeFrom ? formatMonthKey(activeFrom) : periodsOfYear({ frequency }, year)[0].periodLabel;

/** The tasks by their `periodTaskKey`. */
export const tasksByPeriod = (tasks: readonly Task[]): ReadonlyMap<string, Task> =>
  new Map(tasks.filter(({ periodKey }) => periodKey).map((task) => [periodTaskKey(task), task]));

/** What the cell for a period shows. */
export interface PeriodState {
  label: string;
  tone: "success" | "danger" | "warning" | "brand" | "neutral";
  /** The firm wasn't responsible for the period yet, so the cell can't be opened. */
  notApplicable?: true;
}

const NOT_APPLICABLE = { label: "N/A", tone: "neutral" } as const;

const isFiled = ({ status, filingStatus }: Task) => status === "Completed" || filingStatus === "Filed";

/** The state of the work for a period. */
export function workState(
  enrollment: RecurringEnrollment,
  period: SchedulePeriod,
  task: Task | undefined,
  today: string,
): PeriodState {
  if (task && isFiled(task)) return { label: "FILED", tone: "success" };
  if (task?.filingStatus === "Not Applicable") return NOT_APPLICABLE;
  if (task) return { label: "NOT FILED", tone: "danger" };
  if (isBeforeEnrollment(enrollment.activeFrom, period)) return { ...NOT_APPLICABLE, notApplicable: true };
  return period.startDate <= today
    ? { label: "+ TRIGGER", tone: "warning" }
    : { label: "SCHEDULED", tone: "brand" };
}

/** The state of the filing for a period. Undefined if it isn't due yet, or nothing is left to file. */
export function filingState(
  enrollment: RecurringEnrollment,
  period: SchedulePeriod,
  task: Task | undefined,
  today: string,
): PeriodState | undefined {
  if (isBeforeEnrollment(enrollment.activeFrom, period)) return { ...NOT_APPLICABLE, notApplicable: true };
  if (task && (isFiled(task) || task.filingStatus === "Not Applicable")) return undefined;
  const due = deadlineOf(period, task);
  return due && due <= today ? { label: "NOT FILED", tone: "warning" } : undefined;
}
