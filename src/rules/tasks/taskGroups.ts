import { financialYearOf, fyLabel } from "@/rules/calendar/financialYear";
import { formatMonthKey } from "@/rules/services/schedule";
import { isOpen, isOverdue } from "./isOpen";
import type { DisplayTask } from "./taskRow";

/** The ways to group tasks in the summary. */
export const TASK_GROUPS = [
  { id: "assignee", label: "Assigned To" },
  { id: "category", label: "Category" },
  { id: "client", label: "Client" },
  { id: "service", label: "Service" },
  { id: "taskType", label: "Task Type" },
  { id: "month", label: "Month" },
  { id: "fy", label: "Financial Year" },
] as const;
export type TaskGroupBy = (typeof TASK_GROUPS)[number]["id"];

/** A row of the summary. The task list can be filtered by it. */
export interface TaskGroupFilter {
  groupBy: TaskGroupBy;
  group: string;
}

const GROUPS_OF: Record<TaskGroupBy, (task: DisplayTask) => readonly string[]> = {
  assignee: ({ assigneeNames }) => assigneeNames,
  category: ({ category }) => [category],
  client: ({ clientName }) => [clientName],
  service: ({ service }) => [service],
  taskType: ({ type }) => [type],
  month: ({ targetDate }) => [formatMonthKey(targetDate)],
  fy: ({ targetDate }) => [fyLabel(financialYearOf(targetDate))],
};

/** The names of a task's groups. By assignee, there is one for each of them. */
export const groupKeysOf = (task: DisplayTask, groupBy: TaskGroupBy): readonly string[] =>
  GROUPS_OF[groupBy](task);

/** The number of tasks in a group, by status and due date. */
export interface TaskGroupStats {
  group: string;
  pending: number;
  inProgress: number;
  sentForReview: number;
  /** Always 0, because no task status stands for requested changes. */
  requestChanges: number;
  overdue: number;
  dueToday: number;
  completed: number;
  readyToBill: number;
  onHold: number;
  total: number;
}

export function computeStats(group: string, tasks: readonly DisplayTask[], today: string): TaskGroupStats {
  const count = (condition: (task: DisplayTask) => boolean) => tasks.filter(condition).length;
  const withStatus = (status: DisplayTask["status"]) => count((task) => task.status === status);
  return {
    group,
    pending: withStatus("Pending"),
    inProgress: withStatus("In Progress"),
    sentForReview: withStatus("Sent for Review"),
    requestChanges: 0,
    overdue: count((task) => isOverdue(task, today)),
    dueToday: count((task) => isOpen(task) && task.targetDate === today),
    completed: withStatus("Completed"),
    readyToBill: count(({ billingStatus }) => billingStatus === "Ready to Bill"),
    onHold: withStatus("On Hold"),
    total: tasks.length,
  };
}

/** Returns one row for each group. `emptyGroups` are the names of groups that are also shown without tasks. */
export function summarizeTaskGroups(
  tasks: readonly DisplayTask[],
  groupBy: TaskGroupBy,
  today: string,
  emptyGroups: readonly string[] = [],
): TaskGroupStats[] {
  const groups = new Map<string, DisplayTask[]>(emptyGroups.map((name) => [name, []]));
  for (const task of tasks) {
    for (const name of groupKeysOf(task, groupBy)) {
      const group = groups.get(name);
      if (!group) groups.set(name, [task]);
      // A task counts once if two assignees have the same name.
      else if (group.at(-1) !== task) group.push(task);
    }
  }
  return [...groups].map(([name, members]) => computeStats(name, members, today));
}
