import {
  emptyOutputSchema,
  fileContentSchema,
  idSchema,
  itemsOf,
  object,
  type Read,
  storedFileFields,
  uploadFields,
  uuid,
} from "./fields";
import { get, post } from "./operation";

export const taskAttachmentSchema = object({
  ...storedFileFields,
  taskId: uuid(),
  /** The expense for which the file is the receipt. */
  expenseId: uuid().optional(),
});
export type TaskAttachment = Read<typeof taskAttachmentSchema>;

/** With an expense, only the files of that expense. */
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
    itemsOf(taskAttachmentSchema),
  ),
  "taskAttachments.upload": post(
    "/v1/task-attachments",
    uploadTaskAttachmentInputSchema,
    taskAttachmentSchema,
  ),
  "taskAttachments.get": get("/v1/task-attachments/detail", idSchema, fileContentSchema),
  "taskAttachments.delete": post("/v1/task-attachments/delete", idSchema, emptyOutputSchema),
};
