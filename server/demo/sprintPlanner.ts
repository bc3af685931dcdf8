import { randomUUID } from "node:crypto";
import type { DemoFirm } from "./demoFirm";
import { isWorkingDay } from "./holidays";

const TASKS_A_DAY = 4;

/** What everybody has taken on for today, with the last days and the next ones: what is due first comes first. */
export function fillSprintPlanner({ records, dayFromToday, timestampAt }: DemoFirm): void {
  const today = dayFromToday(0);
  const tasks = records
    .list("tasks")
    .filter(({ startDate, status }) => startDate <= today && status !== "Cancelled")
    .map((task) => ({ ...task, due: task.targetDate ?? task.startDate }))
    .sort((one, other) => (one.due < other.due ? -1 : 1));
  const staff = records.list("staff");

  for (let ahead = -5; ahead <= 2; ahead++) {
    const date = dayFromToday(ahead);
    if (!isWorkingDay(date)) continue;
    const planned = staff.flatMap(({ id }) => {
      const own = tasks.filter(({ assigneeIds, due }) => assigneeIds[0] === id && due >= date);
      const isFirstOfName = ({ name }: { name: string }, index: number) =>
        own.findIndex((task) => task.name === name) === index;
      return own.filter(isFirstOfName).slice(0, TASKS_A_DAY);
    });
    for (const [index, { id: taskId }] of planned.entries()) {
      const entry = { id: randomUUID(), date, taskId, sortOrder: index + 1 };
      records.write("sprintPlanner", { ...entry, createdAt: timestampAt(Math.min(ahead, 0) - 1, "18:10") });
    }
  }
}
