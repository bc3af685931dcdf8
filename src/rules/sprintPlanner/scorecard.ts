import type { TaskStatus } from "@/contract/constants/tasks";
import type { SprintPlannerEntry } from "@/contract/sprintPlanner";
import { percentOf } from "@/rules/percentOf";

/** How many tasks stand where. */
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

const COUNTER_OF = new Map<string, keyof StatusCounts>(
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
    const counter = COUNTER_OF.get(status);
    if (counter) counts[counter] += 1;
  }
  return counts;
}

/** How much is done, in whole per cent. */
export const percentDone = ({ completed, total }: StatusCounts): number => percentOf(completed, total);

/** What one member of the team has planned for the day. */
export interface ScorecardGroup {
  key: string;
  name: string;
  entries: SprintPlannerEntry[];
  counts: StatusCounts;
}

/** The day's plan by whom to ask, A to Z. What is nobody's stands together. */
export function groupByMember(entries: readonly SprintPlannerEntry[]): ScorecardGroup[] {
  const groups = new Map<string, SprintPlannerEntry[]>();
  for (const entry of entries) {
    const key = entry.assigneeId ?? "unassigned";
    groups.set(key, [...(groups.get(key) ?? []), entry]);
  }
  return [...groups]
    .map(([key, own]) => ({
      key,
      name: own[0].assigneeName ?? "Unassigned",
      entries: own,
      counts: tally(own),
    }))
    .sort((one, other) => one.name.localeCompare(other.name));
}

/** What the planner calls a task by: "#TSK-0F3E2". */
export const shortTaskCode = (taskId: string): string =>
  `#TSK-${taskId.replaceAll("-", "").slice(-5).toUpperCase()}`;
