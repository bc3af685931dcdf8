import type { TaskStatus } from "@/contract/constants/tasks";
import type { SprintPlannerEntry } from "@/contract/sprintPlanner";
import { percentOf } from "@/rules/percentOf";

export interface StatusCounts {
  pending: number;
  inProgress: number;
  review: number;
  returnForCorrection: number;
  completed: number;
  onHold: number;
  cancelled: number;
  total: number;
}

const STATUS_FIELDS = new Map<string, keyof StatusCounts>(
  Object.entries({
    Pending: "pending",
    "In Progress": "inProgress",
    "Sent for Review": "review",
    "Return for Correction": "returnForCorrection",
    Completed: "completed",
    "On Hold": "onHold",
    Cancelled: "cancelled",
  } satisfies Record<TaskStatus, keyof StatusCounts>),
);

export function tally(entries: readonly Pick<SprintPlannerEntry, "status">[]): StatusCounts {
  const counts: StatusCounts = {
    pending: 0,
    inProgress: 0,
    review: 0,
    returnForCorrection: 0,
    completed: 0,
    onHold: 0,
    cancelled: 0,
    total: entries.length,
  };
  for (const { status } of entries) {
    const field = STATUS_FIELDS.get(status);
    if (field) counts[field] += 1;
  }
  return counts;
}

/** The share of completed tasks, in whole percent. */
export const percentDone = ({ completed, total }: StatusCounts): number => percentOf(completed, total);

/** The tasks that a staff member has planned for a day. */
export interface ScorecardGroup {
  key: string;
  name: string;
  entries: SprintPlannerEntry[];
  counts: StatusCounts;
}

/** Groups a day's plan by staff member, from A to Z. Unassigned tasks have their own group. */
export function groupByMember(entries: readonly SprintPlannerEntry[]): ScorecardGroup[] {
  const groups = new Map<string, SprintPlannerEntry[]>();
  for (const entry of entries) {
    const key = entry.assigneeId ?? "unassigned";
    groups.set(key, [...(groups.get(key) ?? []), entry]);
  }
  return [...groups]
    .map(([key, memberEntries]) => ({
      key,
      name: memberEntries[0].assigneeName ?? "Unassigned",
      entries: memberEntries,
      counts: tally(memberEntries),
    }))
    .sort((one, other) => one.name.localeCompare(other.name));
}

/** Such as "#TSK-0F3E2". */
export const shortTaskCode = (taskId: string): string =>
  `#TSK-${taskId.replaceAll("-", "").slice(-5).toUpperCase()}`;
