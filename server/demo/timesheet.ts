import { randomUUID } from "node:crypto";
import { dueDateOf } from "@/rules/services/schedule";
import { logDurationMinutes } from "@/rules/timesheet/loggedTime";
import type { DemoFirm } from "./demoFirm";
import { isWorkingDay } from "./holidays";
import { createFeeLookup } from "./taskFees";

/** Always includes the whole previous month, which the attendance grid shows. */
export const TIMESHEET_HISTORY_DAYS = 62;

const WORKING_HOURS = [
  ["09:30", "11:15"],
  ["11:15", "13:00"],
  ["13:45", "16:00"],
  ["16:00", "18:20"],
];
const OTHER_WORK = ["Calls and mails", "Team meeting", "Training", "Filing of papers"];
const OTHER_WORK_OF_PARTNERS = [
  "Partners' meeting",
  "Meeting with a client",
  "Calls and mails",
  "Meeting with a client",
];

/** In rupees. Trainees cost less, but each of their hours counts as at least this much of the task's fee. */
const MIN_COST_PER_HOUR = 300;
/** Late tasks can cost this many times their fee. */
const LATE_TASK_COST_FACTOR = 2.5;
/** In rupees. Reviewers log no time for tasks with a lower fee. */
const MIN_REVIEWED_FEE = 5000;

/** Creates the time entries of all staff members, up to yesterday. Only late tasks cost more than their fee. */
export function fillTimesheet({ records, dayFromToday, timestampAt }: DemoFirm): void {
  const getFee = createFeeLookup(records);
  const startedTasks = records
    .list("tasks")
    .filter(({ status, updatedAt }) =>
      status === "Completed"
        ? updatedAt.slice(0, 10) >= dayFromToday(-TIMESHEET_HISTORY_DAYS)
        : status !== "Pending" && status !== "Cancelled",
    );
  const remainingBudgets = new Map(
    startedTasks.map((task) => {
      const isLate = task.status !== "Completed" && dueDateOf(task)! < dayFromToday(0);
      return [task.id, getFee(task) * (isLate ? LATE_TASK_COST_FACTOR : 1)];
    }),
  );

  for (const [staffIndex, { id: userId, employee }] of records.list("staff").entries()) {
    const isPartner = employee?.designation === "Partner";
    const isReviewer = isPartner || employee?.designation === "Manager";
    const costPerHour = Math.max(Number(employee?.profile.costPerHour ?? 0), MIN_COST_PER_HOUR);
    const staffTasks = startedTasks.filter(
      (task) =>
        task.assigneeIds.includes(userId) ||
        (isReviewer && task.reviewerIds.includes(userId) && getFee(task) >= MIN_REVIEWED_FEE),
    );
    const approvedLeave = records.list("leave", { userId, status: "approved" });
    for (let daysAgo = 1; daysAgo <= TIMESHEET_HISTORY_DAYS; daysAgo++) {
      const date = dayFromToday(-daysAgo);
      const isAbsent = approvedLeave.some(({ startDate, endDate }) => startDate <= date && date <= endDate);
      if (isAbsent || !isWorkingDay(date)) continue;
      const currentTasks = staffTasks.filter(
        ({ startDate, status, updatedAt }) =>
          startDate <= date && (status !== "Completed" || date <= updatedAt.slice(0, 10)),
      );
      for (const [index, [startTime, endTime]] of WORKING_HOURS.entries()) {
        const variation = staffIndex + daysAgo * WORKING_HOURS.length + index;
        // Some entries are left out, so that the working hours vary.
        if (variation % 11 === 0) continue;
        const cost = (logDurationMinutes({ startTime, endTime }) / 60) * costPerHour;
        const rotatedTasks = [
          ...currentTasks.slice(variation % currentTasks.length),
          ...currentTasks.slice(0, variation % currentTasks.length),
        ];
        const isOtherWork = variation % (isPartner ? 3 : 5) === 0;
        const task = isOtherWork
          ? undefined
          : rotatedTasks.find(({ id }) => remainingBudgets.get(id)! >= cost);
        if (task) remainingBudgets.set(task.id, remainingBudgets.get(task.id)! - cost);
        const otherWork = isPartner ? OTHER_WORK_OF_PARTNERS : OTHER_WORK;
        records.write("timesheet", {
          id: randomUUID(),
          userId,
          date,
          startTime,
          endTime,
          logType: task ? "task_linked" : "non_task_linked",
          clientId: task?.clientId ?? null,
          taskId: task?.id ?? null,
          name: task?.name ?? otherWork[variation % otherWork.length],
          remarks: task && !task.assigneeIds.includes(userId) ? "Review" : null,
          createdAt: timestampAt(-daysAgo, endTime),
        });
      }
    }
  }
}
