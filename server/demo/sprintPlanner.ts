import { randomUUID } from "node:crypto";
import type { DemoFirm } from "./demoFirm";
import { isWorkingDay } from "./holidays";

const TASKS_A_DAY = 4;

/** Plans up to four tasks for each staff member and working day around today. Those that are due first come first. */
export function fillSprintPlanner({ records, dayFromToday, timestampAt }: DemoFirm): void {
  const today = dayFromToday(0);
  const tasks = records
    .list("tasks")
    .filter(({ startDate, status }) => startDate <= today && status !== "Cancelled")
    .map((task) => ({ ...task, dueDay: task.targetDate ?? task.startDate }))
    .sort((one, other) => (one.dueDay < other.dueDay ? -1 : 1));
  const staff = records.list("staff");

  for (let daysAhead = -5; daysAhead <= 2; daysAhead++) {
    const date = dayFromToday(daysAhead);
    if (!isWorkingDay(date)) continue;
    const plannedTasks = staff.flatMap(({ id }) => {
      const staffTasks = tasks.filter(({ assigneeIds, dueDay }) => assigneeIds[0] === id && dueDay >= date);
      const isFirstOfName = ({ name }: { name: string }, index: number) =>
        staffTasks.findIndex((task) => task.name === name) === index;
      return staffTasks.filter(isFirstOfName).slice(0, TASKS_A_DAY);
    });
    for (const [index, { id: taskId }] of plannedTasks.entries()) {
      const entry = { id: randomUUID(), date, taskId, sortOrder: index + 1 };
      records.write("sprintPlanner", {
        ...entry,
        createdAt: timestampAt(Math.min(daysAhead, 0) - 1, "18:10"),
      });
    }
  }
}
