import { taskBillingStatuses, taskFilingStatuses, taskPaymentStatuses, taskStatuses } from "./choices/tasks";
import {
  boolean,
  emptyOutputSchema,
  idSchema,
  itemsOf,
  listOf,
  madeOf,
  object,
  oneOf,
  type Read,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

export const taskStatusSchema = oneOf(taskStatuses);
export const taskBillingStatusSchema = oneOf(taskBillingStatuses);
export const taskPaymentStatusSchema = oneOf(taskPaymentStatuses);
export const taskFilingStatusSchema = oneOf(taskFilingStatuses);

/** A piece of work for one client. Its dates are written "YYYY-MM-DD", which nothing here checks. */
export const taskSchema = object({
  id: uuid(),
  clientId: uuid(),
  serviceId: uuid().optional(),
  name: text(),
  /** The compliance period. A task without one is one-time work. */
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
  /** The number under which the institute knows the signed document. */
  udinNumber: text().optional(),
  udinGeneratedOn: text().optional(),
  /** The first of `assigneeIds` and of `reviewerIds`. */
  assigneeId: uuid().optional(),
  reviewerId: uuid().optional(),
  createdAt: text(),
  updatedAt: text(),

  // The server joins these from client, service and staff whenever tasks are read.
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
export type Task = Read<typeof taskSchema>;

export const listTasksQuerySchema = object({ clientId: uuid().optional(), assigneeId: uuid().optional() });
export const listTasksOutputSchema = itemsOf(taskSchema);

export const createTaskInputSchema = object({
  clientId: uuid(),
  serviceId: uuid().optional(),
  name: text({ min: 1, max: 200 }),
  startDate: text(),
  targetDate: text().optional(),
  endDate: text().optional(),
  assigneeId: uuid().optional(),
  /** The client's own assignees where neither is sent. An empty list is nobody. */
  assigneeIds: listOf(uuid()).optional(),
  reviewerId: uuid().optional(),
  reviewerIds: listOf(uuid()).optional(),
});

/** The server names the task and sets its further dates. */
export const generateTaskForPeriodInputSchema = object({
  clientId: uuid(),
  serviceId: uuid(),
  periodKey: text(),
  startDate: text(),
  /** In place of the client's own assignees. */
  assigneeIds: listOf(uuid(), { max: 50 }).optional(),
  /** Beside the client's own reviewers. */
  extraReviewerIds: listOf(uuid(), { max: 50 }).optional(),
});
export const generateComplianceTasksInputSchema = object({ clientId: uuid() });
export const generateComplianceTasksOutputSchema = object({ created: listOf(taskSchema) });

export const updateTaskStatusInputSchema = object({ id: uuid(), status: taskStatusSchema });
/** A list that is sent replaces the stored one. */
export const updateTaskAssignmentInputSchema = object({
  id: uuid(),
  assigneeIds: listOf(uuid()).optional(),
  reviewerIds: listOf(uuid()).optional(),
  madeOf: madeOf(),
});
/** Null is refused throughout: a billing, payment or filing mark is replaced, never removed. */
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

/** Makes a task of a chat message in which a client's contact asks for a service. */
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
