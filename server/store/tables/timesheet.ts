import { type TimesheetLog, timesheetLogSchema } from "@/contract/timesheet";
import { serverOnly, storedAs, table } from "./table";

export type TimesheetRecord = Omit<TimesheetLog, "employeeName" | "clientName" | "taskName">;

/** A running timer for a task. A task has only one, which has the task's id. */
export interface RunningTimer {
  id: string;
  taskId: string;
  /** The staff member whose time is measured. */
  userId: string;
  startedAt: string;
}

export const timesheetTables = {
  /** Entries remain when their client or task is deleted, and still count towards the task's cost. */
  timesheet: table(storedAs<TimesheetRecord>(timesheetLogSchema), {
    references: { taskId: "tasks" },
    visibility: { right: "timesheet:view", staffFields: ["userId"] },
    noun: "timesheet entry",
    name: "name",
    indexes: ["userId", "taskId"],
    order: "-date",
    resource: "timesheet",
  }),
  timers: table(serverOnly<RunningTimer>(), {
    parents: { taskId: "tasks" },
    noun: null,
    order: "startedAt",
    resource: "timesheet",
  }),
};
