import { leaveStatuses, leaveTypes } from "./choices/leave";
import {
  boolean,
  coercedInteger,
  date,
  idSchema,
  integer,
  itemsOf,
  listOf,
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
  /** Set while whoever asks decides himself: the firm's owner, when nobody else may. */
  decidesHimself: boolean().optional(),
});
export type LeaveRequest = Read<typeof leaveRequestSchema>;

export const createLeaveRequestInputSchema = object({
  leaveType: leaveTypeSchema,
  startDate: date(),
  endDate: date(),
  days: number({ positive: true, max: 365 }),
  startTime: matching(/^\d{2}:\d{2}$/).optional(),
  reason: text({ max: 1000 }).optional(),
});
export const rejectLeaveRequestInputSchema = object({ id: uuid(), reason: text({ max: 1000 }).optional() });
/** One member's requests, or everybody's whom the caller may see. */
export const listLeaveRequestsQuerySchema = object({
  id: uuid().optional(),
  status: leaveStatusSchema.optional(),
});

/** Of the signed-in user and of this year, unless said otherwise. */
export const leaveBalancesQuerySchema = object({
  id: uuid().optional(),
  year: coercedInteger({ min: 2000, max: 2100 }).optional(),
});
/** In days of one year. */
export const leaveBalanceEntrySchema = object({
  leaveType: leaveTypeSchema,
  allocated: number(),
  used: number(),
  remaining: number(),
});
export type LeaveBalanceEntry = Read<typeof leaveBalanceEntrySchema>;
export const leaveBalancesOutputSchema = object({
  year: integer(),
  balances: listOf(leaveBalanceEntrySchema),
});

export const leaveOperations = {
  "leave.create": post("/v1/leave/requests", createLeaveRequestInputSchema, leaveRequestSchema),
  "leave.approve": post("/v1/leave/requests/approve", idSchema, leaveRequestSchema),
  "leave.reject": post("/v1/leave/requests/reject", rejectLeaveRequestInputSchema, leaveRequestSchema),
  "leave.cancel": post("/v1/leave/requests/cancel", idSchema, leaveRequestSchema),
  "leave.list": get("/v1/leave/requests", listLeaveRequestsQuerySchema, itemsOf(leaveRequestSchema)),
  "leave.balances": get("/v1/leave/balances", leaveBalancesQuerySchema, leaveBalancesOutputSchema),
};
