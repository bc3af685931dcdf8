import type { Task } from "@/contract/tasks";
import { UNCATEGORIZED } from "@/rules/services/categoryHue";

export const taskCategory = ({ serviceCategory }: Task): string => serviceCategory || UNCATEGORIZED;

const isAssignedTo = (userId: string, { assigneeIds, assigneeId }: Task) =>
  assigneeIds ? assigneeIds.includes(userId) : assigneeId === userId;

/** The tasks due in a month, such as "2026-08": all, or only those assigned to a user. */
export function tasksDueInMonth(month: string, tasks: readonly Task[], userId?: string) {
  const dueTasks = tasks.filter(
    (task) => task.targetDate?.startsWith(month) && (userId === undefined || isAssignedTo(userId, task)),
  );
  return {
    tasks: {
      all: dueTasks,
      scheduled: dueTasks.filter(({ status }) => status === "Pending" || status === "In Progress"),
      completed: dueTasks.filter(({ status }) => status === "Completed"),
    },
    categories: [...new Set(dueTasks.map(taskCategory))].sort(),
  };
}

export type ProgressFilter = keyof ReturnType<typeof tasksDueInMonth>["tasks"];
