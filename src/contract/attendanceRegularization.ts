import { regularizationStatuses } from "./choices/attendance";
import { boolean, date, idSchema, itemsOf, object, oneOf, type Read, text, timestamp, uuid } from "./fields";
import { get, post } from "./operation";

/** A request to correct the punches of one day. */
export const attendanceRegularizationSchema = object({
  id: uuid(),
  userId: uuid(),
  employeeName: text().nullable(),
  date: date(),
  requestedClockIn: timestamp().nullable(),
  requestedClockOut: timestamp().nullable(),
  reason: text(),
  status: oneOf(regularizationStatuses),
  /** Who decided, either way. */
  reviewedBy: uuid().nullable(),
  reviewedAt: timestamp().nullable(),
  reviewNote: text().nullable(),
  createdAt: timestamp(),
  /** Set while whoever asks decides himself: the firm's owner, when nobody else may. */
  decidesHimself: boolean().optional(),
});
export type AttendanceRegularization = Read<typeof attendanceRegularizationSchema>;

export const createRegularizationInputSchema = object({
  date: date(),
  requestedClockIn: timestamp().nullable().optional(),
  requestedClockOut: timestamp().nullable().optional(),
  reason: text({ min: 1, max: 500 }),
});
export const rejectRegularizationInputSchema = object({ id: uuid(), reason: text({ max: 500 }).optional() });
/** One member's requests, or everybody's whom the caller may see. */
export const listRegularizationsQuerySchema = object({
  id: uuid().optional(),
  status: oneOf(regularizationStatuses).optional(),
});

export const attendanceRegularizationOperations = {
  "attendanceRegularization.create": post(
    "/v1/attendance/regularizations",
    createRegularizationInputSchema,
    attendanceRegularizationSchema,
  ),
  "attendanceRegularization.approve": post(
    "/v1/attendance/regularizations/approve",
    idSchema,
    attendanceRegularizationSchema,
  ),
  "attendanceRegularization.reject": post(
    "/v1/attendance/regularizations/reject",
    rejectRegularizationInputSchema,
    attendanceRegularizationSchema,
  ),
  "attendanceRegularization.list": get(
    "/v1/attendance/regularizations",
    listRegularizationsQuerySchema,
    itemsOf(attendanceRegularizationSchema),
  ),
};
