import type { Task } from "@/contract/tasks";
import { shiftMonth } from "@/rules/calendar/months";
import { formatMonthKey } from "@/rules/services/schedule";

type Frequency = "Monthly" | "Quarterly" | "Yearly";

/** One client's service, with its tasks by period. */
export interface Filing {
  id: string;
  clientId: string;
  serviceName: string;
  /** Undefined if none of the tasks is for a period. */
  frequency?: Frequency;
  tasks: Map<string, Task>;
}

/** The frequency of a service, from the key of one of its periods. Half-yearly services are shown as yearly ones. */
export function frequencyOf(periodKey = ""): Frequency | undefined {
  if (/^\d{4}-\d{2}$/.test(periodKey)) return "Monthly";
  if (/^\d{4}-Q\d$/.test(periodKey)) return "Quarterly";
  if (/^\d{4}(-H\d)?$/.test(periodKey)) return "Yearly";
}

/** The filings for a category of services, in the order of their first tasks. */
export function filingsInCategory(tasks: readonly Task[], category: string): Filing[] {
  const filings = new Map<string, Filing>();
  for (const task of tasks) {
    if (task.serviceCategory !== category) continue;
    const { clientId, serviceId = "", serviceName = "Service", periodKey } = task;
    const id = `${clientId} ${serviceId}`;
    const filing: Filing = filings.get(id) ?? { id, clientId, serviceName, tasks: new Map() };
    filings.set(id, filing);
    filing.frequency ??= frequencyOf(periodKey);
    if (periodKey && !filing.tasks.has(periodKey)) filing.tasks.set(periodKey, task);
  }
  return [...filings.values()];
}

/** The columns for the periods of a financial year, grouped by frequency. */
export const filingColumnGroups = (year: number) => [
  {
    label: "Monthly" as const,
    tone: "brand" as const,
    columns: Array.from({ length: 12 }, (_, index) => shiftMonth(`${year}-04`, index)).map((key) => ({
      key,
      label: `${formatMonthKey(key).slice(0, 4)}${key.slice(2, 4)}`,
      width: 84,
    })),
  },
  {
    label: "Quarterly" as const,
    tone: "warning" as const,
    columns: ["Q1", "Q2", "Q3", "Q4"].map((label) => ({ key: `${year}-${label}`, label, width: 84 })),
  },
  {
    label: "Yearly" as const,
    tone: "brand" as const,
    columns: [{ key: String(year), label: "FY", width: 84 }],
  },
];

/** The task for a period. For a half-yearly service, the year's column shows the latest half-year with a task. */
export const findPeriodTask = ({ tasks }: Filing, key: string): Task | undefined =>
  tasks.get(key) ?? tasks.get(`${key}-H2`) ?? tasks.get(`${key}-H1`);

/** A filing is only missed from the day after its due date. */
export function filingBadge({ filingStatus, targetDate }: Task, today: string) {
  if (filingStatus === "Filed") return { label: "FILED", tone: "success" } as const;
  if (filingStatus === "Not Applicable") return { label: "N/A", tone: "neutral" } as const;
  if (targetDate && targetDate < today) return { label: "MISSED", tone: "danger" } as const;
  return { label: "PENDING", tone: "warning" } as const;
}
