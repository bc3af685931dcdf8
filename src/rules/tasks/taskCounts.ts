import { type TaskStatus, taskStatuses } from "@/contract/constants/tasks";
import type { Task } from "@/contract/tasks";
import { percentOf } from "@/rules/percentOf";

/** How many days a chart looks back. Work that is still to come is in all of them. */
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
/** Works out one chart. */
export type TaskCounter<Label extends string = string> = (
  tasks: readonly Task[],
  range: TaskRange,
  now: Date,
) => Count<Label>[];

const MOST_BARS = 8;

function isWithin(range: TaskRange, now: Date): (day: string) => boolean {
  if (range === "all") return () => true;
  const from = new Date(now);
  from.setDate(from.getDate() - Number(range));
  const first = from.toISOString();
  // A day stands for its first moment: it reads as earlier than every longer text that begins with it.
  return (day) => day >= first;
}

const countBy =
  <Label extends string>(labelOf: (task: Task) => Label): TaskCounter<Label> =>
  (tasks, range, now) => {
    const isMeant = isWithin(range, now);
    const counts = new Map<Label, number>();
    for (const task of tasks) {
      if (!isMeant(task.startDate)) continue;
      const label = labelOf(task);
      counts.set(label, (counts.get(label) ?? 0) + 1);
    }
    return [...counts].map(([label, value]) => ({ label, value }));
  };

/** The labels that most tasks have. */
const mostBy = (labelOf: (task: Task) => string): TaskCounter => {
  const count = countBy(labelOf);
  return (...asked) =>
    count(...asked)
      .sort((one, other) => other.value - one.value)
      .slice(0, MOST_BARS);
};

const countByStatus = countBy(({ status }) => status);
const place = ({ label }: Count<TaskStatus>) => taskStatuses.indexOf(label);

/** In the order in which a task goes through them. */
export const countTasksByStatus: TaskCounter<TaskStatus> = (...asked) =>
  countByStatus(...asked).sort((one, other) => place(one) - place(other));

/** A task counts for the first of its people. */
export const countTasksByAssignee = mostBy(({ assigneeName }) => assigneeName || "Unassigned");
export const countTasksByCategory = mostBy(({ serviceCategory }) => serviceCategory || "Others");

/** Whether it was filed or, where nobody says so, last touched by the end of its day on this machine's clock. */
const isOnTime = (targetDate: string, { filedDate, updatedAt }: Task): boolean =>
  filedDate ? filedDate <= targetDate : new Date(updatedAt) < new Date(`${targetDate}T24:00`);

/** How many percent of what was due in a month, "2026-08", and is completed were done by their day. */
export const onTimePercentByMonth: TaskCounter = (tasks, range, now) => {
  const isMeant = isWithin(range, now);
  const months = new Map<string, { all: number; onTime: number }>();
  for (const task of tasks) {
    const { status, startDate, targetDate } = task;
    const due = targetDate || startDate;
    if (status !== "Completed" || !isMeant(due)) continue;
    const month = months.get(due.slice(0, 7)) ?? { all: 0, onTime: 0 };
    months.set(due.slice(0, 7), month);
    month.all += 1;
    if (targetDate && isOnTime(targetDate, task)) month.onTime += 1;
  }
  return [...months]
    .sort(([one], [other]) => (one < other ? -1 : 1))
    .map(([label, { all, onTime }]) => ({ label, value: percentOf(onTime, all) }));
};
