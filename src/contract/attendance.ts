import { attendanceSources, attendanceStatuses, workLocations } from "./choices/attendance";
import {
  date,
  integer,
  itemsOf,
  matching,
  number,
  object,
  oneOf,
  type Read,
  text,
  timestamp,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** Where a punch happened. */
export const attendanceGeoSchema = object({
  lat: number(),
  lng: number(),
  address: text().nullable(),
  workLocation: oneOf(workLocations),
  /** From the firm's office. */
  distanceMeters: integer().nullable(),
});
export type AttendanceGeo = Read<typeof attendanceGeoSchema>;

/** One member's day. */
export const attendanceRecordSchema = object({
  /** Null, as `source` is, where nothing is stored for the day. */
  id: uuid().nullable(),
  userId: uuid(),
  date: date(),
  clockIn: timestamp().nullable(),
  clockOut: timestamp().nullable(),
  status: oneOf(attendanceStatuses),
  source: oneOf(attendanceSources).nullable(),
  /** An administrator's. */
  note: text().nullable(),
  clockInGeo: attendanceGeoSchema.nullable(),
  clockOutGeo: attendanceGeoSchema.nullable(),
});
export type AttendanceRecord = Read<typeof attendanceRecordSchema>;

export const attendanceRosterRowSchema = object({
  ...attendanceRecordSchema.shape,
  employeeName: text().nullable(),
  initials: text().nullable(),
});
export type AttendanceRosterRow = Read<typeof attendanceRosterRowSchema>;

/** The device's approximate place, where it is known. The server takes the time. */
export const clockInInputSchema = object({
  lat: number({ min: -90, max: 90 }).optional(),
  lng: number({ min: -180, max: 180 }).optional(),
});
export const overrideAttendanceInputSchema = object({
  /** The member. */
  id: uuid(),
  date: date(),
  clockIn: timestamp().nullable().optional(),
  clockOut: timestamp().nullable().optional(),
  status: oneOf(attendanceStatuses).optional(),
  note: text({ max: 500 }).nullable().optional(),
});
/** One member's days, or everybody's whom the caller may see. */
export const listAttendanceQuerySchema = object({ id: uuid().optional(), from: date(), to: date() });

export const attendanceSummaryQuerySchema = object({
  id: uuid().optional(),
  month: matching(/^\d{4}-\d{2}$/, "month must be YYYY-MM"),
});
/** Days by status. */
export const attendanceSummaryOutputSchema = object({
  present: integer(),
  late: integer(),
  absent: integer(),
  halfDay: integer(),
  onLeave: integer(),
  holiday: integer(),
  weekend: integer(),
});

export const attendanceSummaryByRangeQuerySchema = object({ from: date(), to: date() });
export const attendanceRangeSummaryRowSchema = object({
  userId: uuid(),
  employeeName: text().nullable(),
  initials: text().nullable(),
  daysPresent: integer(),
  totalHours: number(),
});
export type AttendanceRangeSummaryRow = Read<typeof attendanceRangeSummaryRowSchema>;

export const attendanceOperations = {
  "attendance.clockIn": post("/v1/attendance/clock-in", clockInInputSchema, attendanceRecordSchema),
  "attendance.clockOut": post("/v1/attendance/clock-out", clockInInputSchema, attendanceRecordSchema),
  "attendance.override": post(
    "/v1/attendance/override",
    overrideAttendanceInputSchema,
    attendanceRecordSchema,
  ),
  "attendance.list": get("/v1/attendance", listAttendanceQuerySchema, itemsOf(attendanceRosterRowSchema)),
  "attendance.summary": get(
    "/v1/attendance/summary",
    attendanceSummaryQuerySchema,
    attendanceSummaryOutputSchema,
  ),
  "attendance.summaryByRange": get(
    "/v1/attendance/summary-by-range",
    attendanceSummaryByRangeQuerySchema,
    itemsOf(attendanceRangeSummaryRowSchema),
  ),
};
