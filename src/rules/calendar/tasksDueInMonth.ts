import type { Task } from "@/contract/tasks";
import { UNCATEGORIZED } from "@/rules/services/categoryHue";

export const taskCategory = ({ serviceCategory }: Task): string => serviceCategory || UNCATEGORIZED;

const worksOn = (userId: string, { assigneeIds, assigneeId }: Task) =>
  assigneeIds ? assigneeIds.includes(userId) : assigneeId === userId;

/** What is due in a month, "2026-08": all of it, or what one person works on. */
export function tasksDueInMonth(month: string, tasks: readonly Task[], userId?: string) {
  const due = tasks.filter(
    (task) => task.targetDate?.startsWith(month) && (userId === undefined || worksOn(userId, task)),
  );
  return {
    tasks: {
      all: due,
      scheduled: due.filter(({ status }) => status === "Pending" || status === "In Progress"),
      completed: due.filter(({ status }) => status === "Completed"),
    },
    categories: [...new Set(due.map(taskCategory))].sort(),
  };
}

/** How far the tasks are that a calendar shows. */
export type ProgressFilter = keyof ReturnType<typeof tasksDueInMonth>["tasks"];
