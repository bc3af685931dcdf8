import { type TaskStatus, taskStatuses } from "@/contract/constants/tasks";
import type { Task } from "@/contract/tasks";
import { percentOf } from "@/rules/percentOf";

/** The time range of a chart. Future tasks are always included. */
export const TASK_RANGES = [
  { value: "7", label: "Last 7 days" },
  { value: "30", label: "Last 30 days" },
  { value: "90", label: "Last 90 days" },
  { value: "all", label: "All time" },
] as const;
export type TaskRange = (typeof TASK_RANGES)[number]["value"];

export interface Count<Label extends string = string> {
  label: Label;
  value: number;
}
/** Calculates the values of a chart. */
export type TaskCounter<Label extends string = string> = (
  tasks: readonly Task[],
  range: TaskRange,
  now: Date,
) => Count<Label>[];

const MAX_BARS = 8;

function createRangeFilter(range: TaskRange, now: Date): (day: string) => boolean {
  if (range === "all") return () => true;
  const from = new Date(now);
  from.setDate(from.getDate() - Number(range));
  const rangeStart = from.toISOString();
  // `rangeStart` contains a time, so the date of that day sorts before it and isn't included.
  return (day) => day >= rangeStart;
}

const createTaskCounter =
  <Label extends string>(getLabel: (task: Task) => Label): TaskCounter<Label> =>
  (tasks, range, now) => {
    const isInRange = createRangeFilter(range, now);
    const counts = new Map<Label, number>();
    for (const task of tasks) {
      if (!isInRange(task.startDate)) continue;
      const label = getLabel(task);
      counts.set(label, (counts.get(label) ?? 0) + 1);
    }
    return [...counts].map(([label, value]) => ({ label, value }));
  };

/** The returned function only counts the labels with the most tasks. */
const createMostFrequentCounter = (getLabel: (task: Task) => string): TaskCounter => {
  const count = createTaskCounter(getLabel);
  return (...args) =>
    count(...args)
      .sort((one, other) => other.value - one.value)
      .slice(0, MAX_BARS);
};

const countByStatus = createTaskCounter(({ status }) => status);
const statusIndex = ({ label }: Count<TaskStatus>) => taskStatuses.indexOf(label);

/** Sorted by status, from "Pending" to "Cancelled". */
export const countTasksByStatus: TaskCounter<TaskStatus> = (...args) =>
  countByStatus(...args).sort((one, other) => statusIndex(one) - statusIndex(other));

/** A task only counts for its first assignee. */
export const countTasksByAssignee = createMostFrequentCounter(
  ({ assigneeName }) => assigneeName || "Unassigned",
);
export const countTasksByCategory = createMostFrequentCounter(
  ({ serviceCategory }) => serviceCategory || "Others",
);

/**
 * Whether the task was filed by its due date. Without a filing date, the last change counts, in the local time zone.
 */
const isOnTime = (targetDate: string, { filedDate, updatedAt }: Task): boolean =>
  filedDate ? filedDate <= targetDate : new Date(updatedAt) < new Date(`${targetDate}T24:00`);

/**
 * The share of completed tasks that were on time, in percent, by the month in which they were due, such as "2026-08".
 */
export const onTimePercentByMonth: TaskCounter = (tasks, range, now) => {
  const isInRange = createRangeFilter(range, now);
  const months = new Map<string, { all: number; onTime: number }>();
  for (const task of tasks) {
    const { status, startDate, targetDate } = task;
    const due = targetDate || startDate;
    if (status !== "Completed" || !isInRange(due)) continue;
    const month = months.get(due.slice(0, 7)) ?? { all: 0, onTime: 0 };
    months.set(due.slice(0, 7), month);
    month.all += 1;
    if (targetDate && isOnTime(targetDate, task)) month.onTime += 1;
  }
  return [...months]
    .sort(([one], [other]) => (one < other ? -1 : 1))
    .map(([label, { all, onTime }]) => ({ label, value: percentOf(onTime, all) }));
};
