import { leaveStatuses, leaveTypes } from "./constants/leave";
import {
  boolean,
  coercedInteger,
  date,
  type Infer,
  idSchema,
  integer,
  itemsSchema,
  listOf,
  number,
  object,
  oneOf,
  text,
  textMatching,
  timestamp,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const leaveTypeSchema = oneOf(leaveTypes);
const leaveStatusSchema = oneOf(leaveStatuses);

export const leaveRequestSchema = object({
  id: uuid(),
  userId: uuid(),
  employeeName: text().nullable(),
  leaveType: leaveTypeSchema,
  startDate: date(),
  endDate: date(),
  /** 0.5 is half a day. */
  days: number(),
  /** "HH:MM", for half a day only. */
  startTime: text().nullable(),
  status: leaveStatusSchema,
  reason: text().nullable(),
  approvedBy: uuid().nullable(),
  approvedAt: timestamp().nullable(),
  rejectionReason: text().nullable(),
  createdAt: timestamp(),
  /**
   * True if the caller may approve this request of their own. Only the firm's owner may, and only if no other staff
   * member can.
   */
  decidesHimself: boolean().optional(),
});
export type LeaveRequest = Infer<typeof leaveRequestSchema>;

export const createLeaveRequestInputSchema = object({
  leaveType: leaveTypeSchema,
  startDate: date(),
  endDate: date(),
  days: number({ positive: true, max: 365 }),
  startTime: textMatching(/^\d{2}:\d{2}$/).optional(),
  reason: text({ max: 1000 }).optional(),
});
export const rejectLeaveRequestInputSchema = object({ id: uuid(), reason: text({ max: 1000 }).optional() });
/** With `id`, returns the requests of one staff member, otherwise of all whom the caller may see. */
export const listLeaveRequestsQuerySchema = object({
  id: uuid().optional(),
  status: leaveStatusSchema.optional(),
});

/** By default, returns the signed-in user's balances for the current year. */
export const leaveBalancesQuerySchema = object({
  id: uuid().optional(),
  year: coercedInteger({ min: 2000, max: 2100 }).optional(),
});
/** All numbers are days in one year. */
export const leaveBalanceEntrySchema = object({
  leaveType: leaveTypeSchema,
  allocated: number(),
  used: number(),
  remaining: number(),
});
export type LeaveBalanceEntry = Infer<typeof leaveBalanceEntrySchema>;
export const leaveBalancesOutputSchema = object({
  year: integer(),
  balances: listOf(leaveBalanceEntrySchema),
});

export const leaveOperations = {
  "leave.create": post("/v1/leave/requests", createLeaveRequestInputSchema, leaveRequestSchema),
  "leave.approve": post("/v1/leave/requests/approve", idSchema, leaveRequestSchema),
  "leave.reject": post("/v1/leave/requests/reject", rejectLeaveRequestInputSchema, leaveRequestSchema),
  "leave.cancel": post("/v1/leave/requests/cancel", idSchema, leaveRequestSchema),
  "leave.list": get("/v1/leave/requests", listLeaveRequestsQuerySchema, itemsSchema(leaveRequestSchema)),
  "leave.balances": get("/v1/leave/balances", leaveBalancesQuerySchema, leaveBalancesOutputSchema),
};
