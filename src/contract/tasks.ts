import {
  taskBillingStatuses,
  taskFilingStatuses,
  taskPaymentStatuses,
  taskStatuses,
} from "./constants/tasks";
import {
  boolean,
  emptyOutputSchema,
  type Infer,
  idSchema,
  itemsSchema,
  listOf,
  madeOf,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

export const taskStatusSchema = oneOf(taskStatuses);
export const taskBillingStatusSchema = oneOf(taskBillingStatuses);
export const taskPaymentStatusSchema = oneOf(taskPaymentStatuses);
export const taskFilingStatusSchema = oneOf(taskFilingStatuses);

/** Work for one client. Dates are "YYYY-MM-DD", but this isn't checked. */
export const taskSchema = object({
  id: uuid(),
  clientId: uuid(),
  serviceId: uuid().optional(),
  name: text(),
  /** The compliance period, such as "2025-06". Absent for one-time work. */
  periodKey: text().optional(),
  startDate: text(),
  targetDate: text().optional(),
  endDate: text().optional(),
  status: taskStatusSchema,
  billingStatus: taskBillingStatusSchema,
  billingNo: text().optional(),
  /** The invoice line that bills the task. */
  invoiceLineItemId: uuid().optional(),
  paymentStatus: taskPaymentStatusSchema,
  paymentNo: text().optional(),
  filingStatus: taskFilingStatusSchema,
  filingNo: text().optional(),
  filedDate: text().optional(),
  /**
   * The unique document identification number, which the chartered accountants' institute gives to a signed document.
   */
  udinNumber: text().optional(),
  udinGeneratedOn: text().optional(),
  /** The first id in `assigneeIds`. `reviewerId` is the first in `reviewerIds`. */
  assigneeId: uuid().optional(),
  reviewerId: uuid().optional(),
  createdAt: text(),
  updatedAt: text(),

  // The server adds the following names and details from the client, the service and the staff.
  clientCode: text().optional(),
  businessName: text().optional(),
  serviceName: text().optional(),
  serviceCategory: text().optional(),
  isRecurringService: boolean().optional(),
  serviceFrequency: text().optional(),
  assigneeName: text().optional(),
  reviewerName: text().optional(),

  assigneeIds: listOf(uuid()).optional(),
  assigneeNames: listOf(text()).optional(),
  reviewerIds: listOf(uuid()).optional(),
  reviewerNames: listOf(text()).optional(),
});
export type Task = Infer<typeof taskSchema>;

export const listTasksQuerySchema = object({ clientId: uuid().optional(), assigneeId: uuid().optional() });
export const listTasksOutputSchema = itemsSchema(taskSchema);

export const createTaskInputSchema = object({
  clientId: uuid(),
  serviceId: uuid().optional(),
  name: text({ min: 1, max: 200 }),
  startDate: text(),
  targetDate: text().optional(),
  endDate: text().optional(),
  assigneeId: uuid().optional(),
  /**
   * If neither `assigneeId` nor `assigneeIds` is sent, the client's assignees get the task. An empty list leaves the
   * task unassigned.
   */
  assigneeIds: listOf(uuid()).optional(),
  reviewerId: uuid().optional(),
  reviewerIds: listOf(uuid()).optional(),
});

/** The server sets the name and the other dates of the task. */
export const generateTaskForPeriodInputSchema = object({
  clientId: uuid(),
  serviceId: uuid(),
  periodKey: text(),
  startDate: text(),
  /** Replaces the client's assignees. */
  assigneeIds: listOf(uuid(), { max: 50 }).optional(),
  /** Added to the client's reviewers. */
  extraReviewerIds: listOf(uuid(), { max: 50 }).optional(),
});
export const generateComplianceTasksInputSchema = object({ clientId: uuid() });
export const generateComplianceTasksOutputSchema = object({ created: listOf(taskSchema) });

export const updateTaskStatusInputSchema = object({ id: uuid(), status: taskStatusSchema });
/** Each list that is sent replaces the stored one. */
export const updateTaskAssignmentInputSchema = object({
  id: uuid(),
  assigneeIds: listOf(uuid()).optional(),
  reviewerIds: listOf(uuid()).optional(),
  madeOf: madeOf(),
});
/** These values can be changed, but not cleared: null is refused. */
export const updateTaskBillingInputSchema = object({
  id: uuid(),
  billingStatus: taskBillingStatusSchema.optional(),
  billingNo: text({ max: 100 }).optional(),
  invoiceLineItemId: uuid().optional(),
  paymentStatus: taskPaymentStatusSchema.optional(),
  paymentNo: text({ max: 100 }).optional(),
  filingStatus: taskFilingStatusSchema.optional(),
  filingNo: text({ max: 100 }).optional(),
  udinNumber: text({ max: 100 }).optional(),
  udinGeneratedOn: text().optional(),
  madeOf: madeOf(),
});

/** Creates a task from a chat message in which a client's contact requests a service. */
export const createTaskFromServiceRequestInputSchema = object({
  messageId: uuid(),
  startDate: text(),
  targetDate: text().optional(),
  assigneeIds: listOf(uuid(), { max: 50 }).optional(),
  reviewerIds: listOf(uuid(), { max: 50 }).optional(),
});

export const taskOperations = {
  "tasks.list": get("/v1/tasks", listTasksQuerySchema, listTasksOutputSchema),
  "tasks.create": post("/v1/tasks", createTaskInputSchema, taskSchema),
  "tasks.generateFromCompliance": post(
    "/v1/tasks/generate-from-compliance",
    generateComplianceTasksInputSchema,
    generateComplianceTasksOutputSchema,
  ),
  "tasks.get": get("/v1/tasks/detail", idSchema, taskSchema),
  "tasks.delete": post("/v1/tasks/delete", idSchema, emptyOutputSchema),
  "tasks.updateStatus": post("/v1/tasks/update-status", updateTaskStatusInputSchema, taskSchema),
  "tasks.updateAssignment": post("/v1/tasks/update-assignment", updateTaskAssignmentInputSchema, taskSchema),
  "tasks.updateBilling": post("/v1/tasks/update-billing", updateTaskBillingInputSchema, taskSchema),
  "tasks.generateForPeriod": post(
    "/v1/tasks/generate-for-period",
    generateTaskForPeriodInputSchema,
    taskSchema,
  ),
};
