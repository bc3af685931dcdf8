import type { Task } from "@/contract/tasks";
import { shiftMonth } from "@/rules/calendar/months";
import { formatMonthKey } from "@/rules/services/schedule";

type Frequency = "Monthly" | "Quarterly" | "Yearly";

/** One service of one client, with the tasks of its periods. */
export interface Filing {
  id: string;
  clientId: string;
  serviceName: string;
  /** Unknown while no task of it is for a period. */
  frequency?: Frequency;
  tasks: Map<string, Task>;
}

/** What a period's key says of how often the service is due: half-years stand with the years. */
export function frequencyOf(periodKey = ""): Frequency | undefined {
  if (/^\d{4}-\d{2}$/.test(periodKey)) return "Monthly";
  if (/^\d{4}-Q\d$/.test(periodKey)) return "Quarterly";
  if (/^\d{4}(-H\d)?$/.test(periodKey)) return "Yearly";
}

/** The filings of a category of services, in the order of their first tasks. */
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

/** The periods of a financial year, as the columns of the grid. */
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

/** The task that a cell stands for. Of two half-years the year shows the latest that has one. */
export const findPeriodTask = ({ tasks }: Filing, key: string): Task | undefined =>
  tasks.get(key) ?? tasks.get(`${key}-H2`) ?? tasks.get(`${key}-H1`);

/** How far a filing is. What is due today is not late yet. */
export function filingBadge({ filingStatus, targetDate }: Task, today: string) {
  if (filingStatus === "Filed") return { label: "FILED", tone: "success" } as const;
  if (filingStatus === "Not Applicable") return { label: "N/A", tone: "neutral" } as const;
  if (targetDate && targetDate < today) return { label: "MISSED", tone: "danger" } as const;
  return { label: "PENDING", tone: "warning" } as const;
}
