import { randomUUID } from "node:crypto";
import { peopleOf } from "@server/business/tasks";
import type { Demo } from "./demoFirm";
import { isWorkingDay } from "./holidays";

/** All of last month, whatever day it is: the grid of its attendance is made of these days. */
export const DAYS_OF_TIMESHEET = 62;

/** How a day goes by, with a break at one. */
const DAY = [
  ["09:30", "11:15"],
  ["11:15", "13:00"],
  ["13:45", "16:00"],
  ["16:00", "18:20"],
];
const BETWEEN = ["Calls and mails", "Team meeting", "Training", "Filing of papers"];

/** What everybody has worked on in the last weeks, up to yesterday evening. */
export function fillTimesheet({ records, day, at }: Demo): void {
  const tasks = records.list("tasks");
  for (const [number, { id: userId }] of records.list("staff").entries()) {
    const own = tasks.filter((task) => peopleOf(task).has(userId));
    const leaves = records.list("leave", { userId, status: "approved" });
    for (let ago = 1; ago <= DAYS_OF_TIMESHEET; ago++) {
      const date = day(-ago);
      const isAway = leaves.some(({ startDate, endDate }) => startDate <= date && date <= endDate);
      if (isAway || !isWorkingDay(date)) continue;
      const current = own.filter(
        ({ startDate, status, updatedAt }) =>
          startDate <= date && (status !== "Completed" || date <= updatedAt.slice(0, 10)),
      );
      for (const [index, [startTime, endTime]] of DAY.entries()) {
        const turn = number + ago * DAY.length + index;
        // Some go earlier, some come later, and some do both in a week.
        if (turn % 11 === 0) continue;
        const task = turn % 5 > 0 ? current[turn % current.length] : undefined;
        records.write("timesheet", {
          id: randomUUID(),
          userId,
          date,
          startTime,
          endTime,
          logType: task ? "task_linked" : "non_task_linked",
          clientId: task?.clientId ?? null,
          taskId: task?.id ?? null,
          name: task?.name ?? BETWEEN[turn % BETWEEN.length],
          remarks: null,
          createdAt: at(-ago, endTime),
        });
      }
    }
  }
}
