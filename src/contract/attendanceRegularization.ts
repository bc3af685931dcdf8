import { regularizationStatuses } from "./constants/attendance";
import {
  boolean,
  date,
  type Infer,
  idSchema,
  itemsSchema,
  object,
  oneOf,
  text,
  timestamp,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** A request to correct the clock-in or clock-out time of one day. */
export const attendanceRegularizationSchema = object({
  id: uuid(),
  userId: uuid(),
  employeeName: text().nullable(),
  date: date(),
  requestedClockIn: timestamp().nullable(),
  requestedClockOut: timestamp().nullable(),
  reason: text(),
  status: oneOf(regularizationStatuses),
  /** The staff member who approved or rejected the request. */
  reviewedBy: uuid().nullable(),
  reviewedAt: timestamp().nullable(),
  reviewNote: text().nullable(),
  createdAt: timestamp(),
  /**
   * True if the caller may approve this request of their own. Only the firm's owner may, and only if no other staff
   * member can.
   */
  decidesHimself: boolean().optional(),
});
export type AttendanceRegularization = Infer<typeof attendanceRegularizationSchema>;

export const createRegularizationInputSchema = object({
  date: date(),
  requestedClockIn: timestamp().nullable().optional(),
  requestedClockOut: timestamp().nullable().optional(),
  reason: text({ min: 1, max: 500 }),
});
export const rejectRegularizationInputSchema = object({ id: uuid(), reason: text({ max: 500 }).optional() });
/** With `id`, returns the requests of one staff member, otherwise of all whom the caller may see. */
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
    itemsSchema(attendanceRegularizationSchema),
  ),
};
