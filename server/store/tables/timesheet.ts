import { type TimesheetLog, timesheetLogSchema } from "@/contract/timesheet";
import { own, shownAs, table } from "./table";

export type TimesheetRecord = Omit<TimesheetLog, "employeeName" | "clientName" | "taskName">;

/** A clock that runs on a task. It has the task's id, since there is only one. */
export interface RunningTimer {
  id: string;
  taskId: string;
  /** Whose time it is. */
  userId: string;
  startedAt: string;
}

export const timesheetTables = {
  /** Time stays logged when its client or task is gone, and goes on being what the task has cost. */
  timesheet: table(shownAs<TimesheetRecord>(timesheetLogSchema), {
    refers: { taskId: "tasks" },
    sight: { right: "timesheet:view", people: ["userId"] },
    noun: "timesheet entry",
    name: "name",
    find: ["userId", "taskId"],
    order: "-date",
    resource: "timesheet",
  }),
  timers: table(own<RunningTimer>(), {
    of: { taskId: "tasks" },
    noun: null,
    order: "startedAt",
    resource: "timesheet",
  }),
};
