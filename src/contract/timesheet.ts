import { timesheetLogTypes } from "./constants/timesheet";
import {
  date,
  editableFields,
  type Infer,
  idSchema,
  itemsSchema,
  listOf,
  madeOf,
  number,
  object,
  oneOf,
  text,
  timeOfDay,
  timestamp,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const remarksSchema = text({ max: 1000 });

const timesheetLogFields = {
  date: date(),
  startTime: timeOfDay(),
  endTime: timeOfDay(),
  logType: oneOf(timesheetLogTypes),
  clientId: uuid().optional(),
  taskId: uuid().optional(),
  /** The activity, for time that doesn't belong to a task. */
  name: text({ max: 200 }).optional(),
  remarks: remarksSchema.optional(),
};

/** A period of a staff member's working time on one day. */
export const timesheetLogSchema = object({
  id: uuid(),
  userId: uuid(),
  employeeName: text().nullable(),
  date: date(),
  startTime: text(),
  endTime: text(),
  logType: oneOf(timesheetLogTypes),
  clientId: uuid().nullable(),
  clientName: text().nullable(),
  taskId: uuid().nullable(),
  taskName: text().nullable(),
  name: text().nullable(),
  remarks: text().nullable(),
  createdAt: timestamp(),
});
export type TimesheetLog = Infer<typeof timesheetLogSchema>;

export const createTimesheetLogInputSchema = object(timesheetLogFields);
export const updateTimesheetLogInputSchema = object({
  ...editableFields(timesheetLogFields),
  id: uuid(),
  madeOf: madeOf(),
  // In this update, null clears these two texts as well.
  name: timesheetLogFields.name.nullable(),
  remarks: timesheetLogFields.remarks.nullable(),
});

/**
 * Returns the time logs of a task, or those of a staff member between two days. `id` is the staff member, by default
 * the signed-in user.
 */
export const listTimesheetLogsQuerySchema = object({
  id: uuid().optional(),
  from: date().optional(),
  to: date().optional(),
  taskId: uuid().optional(),
}).refine(
  ({ taskId, from, to }) => taskId !== undefined || (from !== undefined && to !== undefined),
  "Either taskId or both from and to are required.",
);

export const timesheetSummaryByRangeQuerySchema = object({ from: date(), to: date() });
export const timesheetRangeSummaryRowSchema = object({
  userId: uuid(),
  employeeName: text().nullable(),
  totalHours: number(),
  /** For time without a client, `clientId` and `clientName` are null. */
  byClient: listOf(object({ clientId: uuid().nullable(), clientName: text().nullable(), hours: number() })),
});
export type TimesheetRangeSummaryRow = Infer<typeof timesheetRangeSummaryRowSchema>;

export const startTimerInputSchema = object({ taskId: uuid() });
export const getActiveTimerQuerySchema = object({ taskId: uuid() });
export const activeTimerSchema = object({ taskId: uuid(), startedAt: text() });
export const getActiveTimerOutputSchema = object({ timer: activeTimerSchema.nullable() });
export const stopTimerInputSchema = object({ taskId: uuid(), remarks: remarksSchema.optional() });
/**
 * The new timesheet logs, and the last of them as `log`. There are several if the timer ran past midnight or overlapped
 * with time that was already logged.
 */
export const stopTimerOutputSchema = object({
  log: timesheetLogSchema.nullable(),
  logs: listOf(timesheetLogSchema),
});

export const timesheetOperations = {
  "timesheet.create": post("/v1/timesheet/logs", createTimesheetLogInputSchema, timesheetLogSchema),
  "timesheet.list": get("/v1/timesheet/logs", listTimesheetLogsQuerySchema, itemsSchema(timesheetLogSchema)),
  "timesheet.update": post("/v1/timesheet/logs/update", updateTimesheetLogInputSchema, timesheetLogSchema),
  "timesheet.delete": post("/v1/timesheet/logs/delete", idSchema, timesheetLogSchema),
  "timesheet.summaryByRange": get(
    "/v1/timesheet/summary-by-range",
    timesheetSummaryByRangeQuerySchema,
    itemsSchema(timesheetRangeSummaryRowSchema),
  ),
  "timesheet.startTimer": post("/v1/timesheet/timer/start", startTimerInputSchema, activeTimerSchema),
  "timesheet.stopTimer": post("/v1/timesheet/timer/stop", stopTimerInputSchema, stopTimerOutputSchema),
  "timesheet.getActiveTimer": get(
    "/v1/timesheet/timer",
    getActiveTimerQuerySchema,
    getActiveTimerOutputSchema,
  ),
};
