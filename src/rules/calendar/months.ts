import type { Task } from "@/contract/tasks";

/** The month so many months from the day's: "2026-08". */
export function shiftMonth(day: string, months: number): string {
  const month = Number(day.slice(0, 4)) * 12 + Number(day.slice(5, 7)) - 1 + months;
  return `${Math.floor(month / 12)}-${String((month % 12) + 1).padStart(2, "0")}`;
}

/** What is due on each day. */
export function tasksByDueDate(tasks: readonly Task[]): Map<string, Task[]> {
  const days = new Map<string, Task[]>();
  for (const task of tasks) {
    if (!task.targetDate) continue;
    const day = days.get(task.targetDate);
    if (day) day.push(task);
    else days.set(task.targetDate, [task]);
  }
  return days;
}
