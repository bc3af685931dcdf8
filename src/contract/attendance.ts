import { attendanceSources, attendanceStatuses, workLocations } from "./constants/attendance";
import {
  date,
  type Infer,
  integer,
  itemsSchema,
  number,
  object,
  oneOf,
  text,
  textMatching,
  timestamp,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** The location of a punch. */
export const attendanceGeoSchema = object({
  lat: number(),
  lng: number(),
  address: text().nullable(),
  workLocation: oneOf(workLocations),
  /** The distance from the firm's office. Null if the office's location isn't set. */
  distanceMeters: integer().nullable(),
});
export type AttendanceGeo = Infer<typeof attendanceGeoSchema>;

/** One staff member's attendance on one day. */
export const attendanceRecordSchema = object({
  /** `id` and `source` are null if nothing is stored for the day. */
  id: uuid().nullable(),
  userId: uuid(),
  date: date(),
  clockIn: timestamp().nullable(),
  clockOut: timestamp().nullable(),
  status: oneOf(attendanceStatuses),
  source: oneOf(attendanceSources).nullable(),
  /** A note by an administrator. */
  note: text().nullable(),
  clockInGeo: attendanceGeoSchema.nullable(),
  clockOutGeo: attendanceGeoSchema.nullable(),
});
export type AttendanceRecord = Infer<typeof attendanceRecordSchema>;

export const attendanceRosterRowSchema = object({
  ...attendanceRecordSchema.shape,
  employeeName: text().nullable(),
  initials: text().nullable(),
});
export type AttendanceRosterRow = Infer<typeof attendanceRosterRowSchema>;

/** The device's approximate location, if it is known. The server sets the time. */
export const clockInInputSchema = object({
  lat: number({ min: -90, max: 90 }).optional(),
  lng: number({ min: -180, max: 180 }).optional(),
});
export const overrideAttendanceInputSchema = object({
  /** The staff member's id. */
  id: uuid(),
  date: date(),
  clockIn: timestamp().nullable().optional(),
  clockOut: timestamp().nullable().optional(),
  status: oneOf(attendanceStatuses).optional(),
  note: text({ max: 500 }).nullable().optional(),
});
/** With `id`, returns the attendance of one staff member, otherwise of all whom the caller may see. */
export const listAttendanceQuerySchema = object({ id: uuid().optional(), from: date(), to: date() });

export const attendanceSummaryQuerySchema = object({
  id: uuid().optional(),
  month: textMatching(/^\d{4}-\d{2}$/, "month must be YYYY-MM"),
});
/** The number of days by status. */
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
export type AttendanceRangeSummaryRow = Infer<typeof attendanceRangeSummaryRowSchema>;

export const attendanceOperations = {
  "attendance.clockIn": post("/v1/attendance/clock-in", clockInInputSchema, attendanceRecordSchema),
  "attendance.clockOut": post("/v1/attendance/clock-out", clockInInputSchema, attendanceRecordSchema),
  "attendance.override": post(
    "/v1/attendance/override",
    overrideAttendanceInputSchema,
    attendanceRecordSchema,
  ),
  "attendance.list": get("/v1/attendance", listAttendanceQuerySchema, itemsSchema(attendanceRosterRowSchema)),
  "attendance.summary": get(
    "/v1/attendance/summary",
    attendanceSummaryQuerySchema,
    attendanceSummaryOutputSchema,
  ),
  "attendance.summaryByRange": get(
    "/v1/attendance/summary-by-range",
    attendanceSummaryByRangeQuerySchema,
    itemsSchema(attendanceRangeSummaryRowSchema),
  ),
};
