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

/** Services that clients take against the periods of a financial year. */

/** How often recurring work comes back, in the order in which matrices show it. */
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

/** A recurring service that a client takes, with all that its periods follow from. */
export interface RecurringEnrollment extends ClientServiceEnrollment {
  /** Of client and service together. */
  id: string;
  clientId: string;
  frequency: Cadence;
  dueTiming?: ServiceDueTiming;
}

const isCadence = (frequency: string | undefined): frequency is Cadence =>
  ALL_FREQUENCIES.some((cadence) => cadence === frequency);

/** What of the clients' enrolments comes back each year. */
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

/** "Apr 2026", "Q1 (Apr-Jun 2026)", "H2 (Oct-Mar 2027)", "FY 2026-27" */
export const periodColumnLabel = ({ key, periodLabel, subLabel }: SchedulePeriod): string =>
  /[QH]\d$/.test(key) ? `${key.slice(-2)} (${subLabel.replace("Filing for ", "")})` : periodLabel;

/** The periods of a financial year, whose days are those of the service. */
export const periodsOfYear = (rule: Parameters<typeof generateSchedule>[0], year: number): SchedulePeriod[] =>
  generateSchedule(rule, `${year}-04-01`);

/** The rows of a matrix, cadence by cadence, and a group of columns for each cadence that has any. */
export function buildCadenceData<Taken extends RecurringEnrollment>(
  taken: readonly Taken[],
  year: number,
  filter: CadenceFilter,
) {
  const cadences = ALL_FREQUENCIES.filter((cadence) => filter === "all" || filter === cadence)
    .map((cadence) => ({ cadence, rows: taken.filter(({ frequency }) => frequency === cadence) }))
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

/** From when on a service's filings are the firm's: "Jul 2026", else the first period of the year. */
export const activeFromLabel = ({ activeFrom, frequency }: RecurringEnrollment, year: number): string =>
  activeFrom ? formatMonthKey(activeFrom) : periodsOfYear({ frequency }, year)[0].periodLabel;

/** The tasks of periods, to be found by `periodOf`. */
export const tasksByPeriod = (tasks: readonly Task[]): ReadonlyMap<string, Task> =>
  new Map(tasks.filter(({ periodKey }) => periodKey).map((task) => [periodTaskKey(task), task]));

/** How a period stands, as its cell shows it. */
export interface PeriodState {
  label: string;
  tone: "success" | "danger" | "warning" | "brand" | "neutral";
  /** It came before the firm had the work, and there is nothing to do or to see. */
  notApplicable?: true;
}

const NOT_APPLICABLE = { label: "N/A", tone: "neutral" } as const;

/** Whether there is nothing left to file. */
const isFiled = ({ status, filingStatus }: Task) => status === "Completed" || filingStatus === "Filed";

/** How far the work of a period is. */
export function workState(
  taken: RecurringEnrollment,
  period: SchedulePeriod,
  task: Task | undefined,
  today: string,
): PeriodState {
  if (task && isFiled(task)) return { label: "FILED", tone: "success" };
  if (task?.filingStatus === "Not Applicable") return NOT_APPLICABLE;
  if (task) return { label: "NOT FILED", tone: "danger" };
  if (isBeforeEnrollment(taken.activeFrom, period)) return { ...NOT_APPLICABLE, notApplicable: true };
  return period.startDate <= today
    ? { label: "+ TRIGGER", tone: "warning" }
    : { label: "SCHEDULED", tone: "brand" };
}

/** Whether a period's day has come, and it is still open. All others have no mark. */
export function filingState(
  taken: RecurringEnrollment,
  period: SchedulePeriod,
  task: Task | undefined,
  today: string,
): PeriodState | undefined {
  if (isBeforeEnrollment(taken.activeFrom, period)) return { ...NOT_APPLICABLE, notApplicable: true };
  if (task && (isFiled(task) || task.filingStatus === "Not Applicable")) return undefined;
  const due = deadlineOf(period, task);
  return due && due <= today ? { label: "NOT FILED", tone: "warning" } : undefined;
}
