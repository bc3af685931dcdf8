import type { Task } from "@/contract/tasks";

/** Adds months to a date or month, and returns the month: "2026-08". */
export function shiftMonth(day: string, months: number): string {
  const monthNumber = Number(day.slice(0, 4)) * 12 + Number(day.slice(5, 7)) - 1 + months;
  return `${Math.floor(monthNumber / 12)}-${String((monthNumber % 12) + 1).padStart(2, "0")}`;
}

/** Groups tasks by their due date. Tasks without one are left out. */
export function tasksByDueDate(tasks: readonly Task[]): Map<string, Task[]> {
  const tasksOfDays = new Map<string, Task[]>();
  for (const task of tasks) {
    if (!task.targetDate) continue;
    const tasksOfDay = tasksOfDays.get(task.targetDate);
    if (tasksOfDay) tasksOfDay.push(task);
    else tasksOfDays.set(task.targetDate, [task]);
  }
  return tasksOfDays;
}
