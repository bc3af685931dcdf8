import {
  emptyOutputSchema,
  fileContentSchema,
  type Infer,
  idSchema,
  itemsSchema,
  object,
  storedFileFields,
  uploadFields,
  uuid,
} from "./fields";
import { get, post } from "./operation";

export const taskAttachmentSchema = object({
  ...storedFileFields,
  taskId: uuid(),
  /** The expense, if the file is a receipt. */
  expenseId: uuid().optional(),
});
export type TaskAttachment = Infer<typeof taskAttachmentSchema>;

/** With `expenseId`, returns only the receipts of that expense. */
export const listTaskAttachmentsQuerySchema = object({ taskId: uuid(), expenseId: uuid().optional() });
export const uploadTaskAttachmentInputSchema = object({
  taskId: uuid(),
  expenseId: uuid().optional(),
  ...uploadFields,
});

export const taskAttachmentOperations = {
  "taskAttachments.list": get(
    "/v1/task-attachments",
    listTaskAttachmentsQuerySchema,
    itemsSchema(taskAttachmentSchema),
  ),
  "taskAttachments.upload": post(
    "/v1/task-attachments",
    uploadTaskAttachmentInputSchema,
    taskAttachmentSchema,
  ),
  "taskAttachments.get": get("/v1/task-attachments/detail", idSchema, fileContentSchema),
  "taskAttachments.delete": post("/v1/task-attachments/delete", idSchema, emptyOutputSchema),
};
