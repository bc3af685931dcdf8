import { reimbursementStatuses } from "./constants/reimbursement";
import {
  boolean,
  date,
  type Infer,
  idSchema,
  itemsSchema,
  number,
  object,
  oneOf,
  text,
  timestamp,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const reimbursementStatusSchema = oneOf(reimbursementStatuses);

/** A staff member's claim to be paid back for an expense. */
export const reimbursementRequestSchema = object({
  id: uuid(),
  userId: uuid(),
  employeeName: text().nullable(),
  /** The client for whom the money was spent. */
  clientId: uuid().nullable(),
  clientName: text().nullable(),
  category: text(),
  /** In rupees. */
  amount: number(),
  expenseDate: date(),
  description: text().nullable(),
  receiptRef: text().nullable(),
  status: reimbursementStatusSchema,
  approvedBy: uuid().nullable(),
  approvedAt: timestamp().nullable(),
  rejectionReason: text().nullable(),
  createdAt: timestamp(),
  /**
   * True if the caller may approve this claim of their own. Only the firm's owner may, and only if no other staff
   * member can.
   */
  decidesHimself: boolean().optional(),
});
export type ReimbursementRequest = Infer<typeof reimbursementRequestSchema>;

export const createReimbursementRequestInputSchema = object({
  category: text({ min: 1, max: 100 }),
  amount: number({ positive: true, max: 10_000_000, rupees: true }),
  expenseDate: date(),
  description: text({ max: 1000 }).optional(),
  receiptRef: text({ max: 500 }).optional(),
  clientId: uuid().optional(),
});
export const rejectReimbursementRequestInputSchema = object({
  id: uuid(),
  reason: text({ max: 1000 }).optional(),
});
/** With `id`, returns the claims of one staff member, otherwise of all whom the caller may see. */
export const listReimbursementRequestsQuerySchema = object({
  id: uuid().optional(),
  status: reimbursementStatusSchema.optional(),
});

export const reimbursementOperations = {
  "reimbursement.create": post(
    "/v1/reimbursement/requests",
    createReimbursementRequestInputSchema,
    reimbursementRequestSchema,
  ),
  "reimbursement.approve": post("/v1/reimbursement/requests/approve", idSchema, reimbursementRequestSchema),
  "reimbursement.reject": post(
    "/v1/reimbursement/requests/reject",
    rejectReimbursementRequestInputSchema,
    reimbursementRequestSchema,
  ),
  "reimbursement.list": get(
    "/v1/reimbursement/requests",
    listReimbursementRequestsQuerySchema,
    itemsSchema(reimbursementRequestSchema),
  ),
};
