import { timesheetLogTypes } from "./choices/timesheet";
import {
  date,
  editable,
  idSchema,
  itemsOf,
  listOf,
  madeOf,
  number,
  object,
  oneOf,
  type Read,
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
  /** The activity, for time without a task. */
  name: text({ max: 200 }).optional(),
  remarks: remarksSchema.optional(),
};

/** A stretch of somebody's working time on one day. */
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
export type TimesheetLog = Read<typeof timesheetLogSchema>;

export const createTimesheetLogInputSchema = object(timesheetLogFields);
export const updateTimesheetLogInputSchema = object({
  ...editable(timesheetLogFields),
  id: uuid(),
  madeOf: madeOf(),
  // These two texts are emptied with null as well.
  name: timesheetLogFields.name.nullable(),
  remarks: timesheetLogFields.remarks.nullable(),
});

/** The logs of a task, or of a person (`id`, else the signed-in user) over some days. */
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
  /** Time without a client has neither id nor name. */
  byClient: listOf(object({ clientId: uuid().nullable(), clientName: text().nullable(), hours: number() })),
});
export type TimesheetRangeSummaryRow = Read<typeof timesheetRangeSummaryRowSchema>;

export const startTimerInputSchema = object({ taskId: uuid() });
export const getActiveTimerQuerySchema = object({ taskId: uuid() });
export const activeTimerSchema = object({ taskId: uuid(), startedAt: text() });
export const getActiveTimerOutputSchema = object({ timer: activeTimerSchema.nullable() });
export const stopTimerInputSchema = object({ taskId: uuid(), remarks: remarksSchema.optional() });
/** The logs that the timed stretch became, in their order, and the last of them: it may go over days or around others. */
export const stopTimerOutputSchema = object({
  log: timesheetLogSchema.nullable(),
  logs: listOf(timesheetLogSchema),
});

export const timesheetOperations = {
  "timesheet.create": post("/v1/timesheet/logs", createTimesheetLogInputSchema, timesheetLogSchema),
  "timesheet.list": get("/v1/timesheet/logs", listTimesheetLogsQuerySchema, itemsOf(timesheetLogSchema)),
  "timesheet.update": post("/v1/timesheet/logs/update", updateTimesheetLogInputSchema, timesheetLogSchema),
  "timesheet.delete": post("/v1/timesheet/logs/delete", idSchema, timesheetLogSchema),
  "timesheet.summaryByRange": get(
    "/v1/timesheet/summary-by-range",
    timesheetSummaryByRangeQuerySchema,
    itemsOf(timesheetRangeSummaryRowSchema),
  ),
  "timesheet.startTimer": post("/v1/timesheet/timer/start", startTimerInputSchema, activeTimerSchema),
  "timesheet.stopTimer": post("/v1/timesheet/timer/stop", stopTimerInputSchema, stopTimerOutputSchema),
  "timesheet.getActiveTimer": get(
    "/v1/timesheet/timer",
    getActiveTimerQuerySchema,
    getActiveTimerOutputSchema,
  ),
};
