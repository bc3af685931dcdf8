import { randomUUID } from "node:crypto";
import { dueDateOf } from "@/rules/services/schedule";
import { logDurationMinutes } from "@/rules/timesheet/loggedTime";
import type { DemoFirm } from "./demoFirm";
import { isWorkingDay } from "./holidays";
import { createFeeLookup } from "./taskFees";

/** All of last month, whatever day it is: the grid of its attendance is made of these days. */
export const TIMESHEET_HISTORY_DAYS = 62;

/** How a day goes by, with a break at one. */
const DAY = [
  ["09:30", "11:15"],
  ["11:15", "13:00"],
  ["13:45", "16:00"],
  ["16:00", "18:20"],
];
const BETWEEN = ["Calls and mails", "Team meeting", "Training", "Filing of papers"];
const PARTNERS_BETWEEN = [
  "Partners' meeting",
  "Meeting with a client",
  "Calls and mails",
  "Meeting with a client",
];

/** An hour takes so much of a task's fee, also where a trainee costs less. */
const LEAST_PER_HOUR = 300;
/** Whoever is late has cost more than he pays. */
const OF_FEE_WHEN_LATE = 2.5;
/** What brings in less is looked over in passing. */
const LEAST_REVIEWED = 5000;

/** What everybody has worked on in the last weeks, up to yesterday evening. No task takes more than it brings in. */
export function fillTimesheet({ records, dayFromToday, timestampAt }: DemoFirm): void {
  const priceOf = createFeeLookup(records);
  const begun = records
    .list("tasks")
    .filter(({ status, updatedAt }) =>
      status === "Completed"
        ? updatedAt.slice(0, 10) >= dayFromToday(-TIMESHEET_HISTORY_DAYS)
        : status !== "Pending" && status !== "Cancelled",
    );
  const left = new Map(
    begun.map((task) => {
      const isLate = task.status !== "Completed" && dueDateOf(task)! < dayFromToday(0);
      return [task.id, priceOf(task) * (isLate ? OF_FEE_WHEN_LATE : 1)];
    }),
  );

  for (const [number, { id: userId, employee }] of records.list("staff").entries()) {
    const isPartner = employee?.designation === "Partner";
    const isReviewer = isPartner || employee?.designation === "Manager";
    const perHour = Math.max(Number(employee?.profile.costPerHour ?? 0), LEAST_PER_HOUR);
    const own = begun.filter(
      (task) =>
        task.assigneeIds.includes(userId) ||
        (isReviewer && task.reviewerIds.includes(userId) && priceOf(task) >= LEAST_REVIEWED),
    );
    const leaves = records.list("leave", { userId, status: "approved" });
    for (let ago = 1; ago <= TIMESHEET_HISTORY_DAYS; ago++) {
      const date = dayFromToday(-ago);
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
        const takes = (logDurationMinutes({ startTime, endTime }) / 60) * perHour;
        const turned = [...current.slice(turn % current.length), ...current.slice(0, turn % current.length)];
        const isBetween = turn % (isPartner ? 3 : 5) === 0;
        const task = isBetween ? undefined : turned.find(({ id }) => left.get(id)! >= takes);
        if (task) left.set(task.id, left.get(task.id)! - takes);
        const between = isPartner ? PARTNERS_BETWEEN : BETWEEN;
        records.write("timesheet", {
          id: randomUUID(),
          userId,
          date,
          startTime,
          endTime,
          logType: task ? "task_linked" : "non_task_linked",
          clientId: task?.clientId ?? null,
          taskId: task?.id ?? null,
          name: task?.name ?? between[turn % between.length],
          remarks: task && !task.assigneeIds.includes(userId) ? "Review" : null,
          createdAt: timestampAt(-ago, endTime),
        });
      }
    }
  }
}
