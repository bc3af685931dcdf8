import { boolean, emptyOutputSchema, type Infer, idSchema, itemsSchema, object, text, uuid } from "./fields";
import { get, post } from "./operation";

export const taskCommentSchema = object({
  id: uuid(),
  taskId: uuid(),
  authorId: uuid(),
  body: text(),
  pinned: boolean(),
  createdAt: text(),
});
export type TaskComment = Infer<typeof taskCommentSchema>;

export const listTaskCommentsQuerySchema = object({ taskId: uuid() });
export const createTaskCommentInputSchema = object({ taskId: uuid(), body: text({ min: 1, max: 4000 }) });
export const updateTaskCommentPinInputSchema = object({ id: uuid(), pinned: boolean() });

export const taskCommentOperations = {
  "taskComments.list": get("/v1/task-comments", listTaskCommentsQuerySchema, itemsSchema(taskCommentSchema)),
  "taskComments.create": post("/v1/task-comments", createTaskCommentInputSchema, taskCommentSchema),
  "taskComments.setPinned": post("/v1/task-comments/pin", updateTaskCommentPinInputSchema, taskCommentSchema),
  "taskComments.delete": post("/v1/task-comments/delete", idSchema, emptyOutputSchema),
};
