import {
  boolean,
  email,
  emptyOutputSchema,
  type Infer,
  idSchema,
  itemsSchema,
  listOf,
  literal,
  object,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** A document that the firm requests from the client for a task. */
export const taskDocumentRequestSchema = object({
  id: uuid(),
  taskId: uuid(),
  name: text(),
  description: text().optional(),
  received: boolean(),
  /** The document that the client has uploaded. */
  clientDocumentId: uuid().optional(),
  clientDocumentName: text().optional(),
  createdAt: text(),
  updatedAt: text(),
});
export type TaskDocumentRequest = Infer<typeof taskDocumentRequestSchema>;

export const listTaskDocumentRequestsQuerySchema = object({ taskId: uuid() });
export const listTaskDocumentRequestsOutputSchema = itemsSchema(taskDocumentRequestSchema);

const documentRequestNameSchema = object({
  name: text({ min: 1, max: 200 }),
  description: text({ max: 1000 }).optional(),
});
export const createTaskDocumentRequestsInputSchema = object({
  taskId: uuid(),
  items: listOf(documentRequestNameSchema, { min: 1, max: 50 }),
});
export const updateTaskDocumentRequestInputSchema = object({ id: uuid(), received: boolean().optional() });
export const markAllTaskDocumentRequestsInputSchema = object({ taskId: uuid(), received: boolean() });

export const sendTaskDocumentRequestEmailInputSchema = object({
  taskId: uuid(),
  to: listOf(email(), { min: 1, max: 10 }),
  subject: text({ min: 1, max: 300 }),
  body: text({ min: 1, max: 10_000 }),
});
export const sendTaskDocumentRequestEmailOutputSchema = object({ sent: literal(true) });

export const taskDocumentRequestOperations = {
  "taskDocumentRequests.list": get(
    "/v1/task-document-requests",
    listTaskDocumentRequestsQuerySchema,
    listTaskDocumentRequestsOutputSchema,
  ),
  "taskDocumentRequests.create": post(
    "/v1/task-document-requests",
    createTaskDocumentRequestsInputSchema,
    listTaskDocumentRequestsOutputSchema,
  ),
  "taskDocumentRequests.update": post(
    "/v1/task-document-requests/update",
    updateTaskDocumentRequestInputSchema,
    taskDocumentRequestSchema,
  ),
  "taskDocumentRequests.markAll": post(
    "/v1/task-document-requests/mark-all",
    markAllTaskDocumentRequestsInputSchema,
    listTaskDocumentRequestsOutputSchema,
  ),
  "taskDocumentRequests.delete": post("/v1/task-document-requests/delete", idSchema, emptyOutputSchema),
  "taskDocumentRequests.sendEmail": post(
    "/v1/task-document-requests/send-email",
    sendTaskDocumentRequestEmailInputSchema,
    sendTaskDocumentRequestEmailOutputSchema,
  ),
};
