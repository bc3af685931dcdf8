import { taskFeedbackRoles } from "./choices/taskFeedback";
import { integer, itemsOf, madeOf, object, oneOf, type Read, text, uuid } from "./fields";
import { get, post } from "./operation";

const taskFeedbackFields = {
  taskId: uuid(),
  /** Who is rated. */
  employeeId: uuid(),
  role: oneOf(taskFeedbackRoles),
  /** Stars. */
  rating: integer({ min: 1, max: 5 }),
  feedback: text({ max: 4000 }).optional(),
};

export const taskFeedbackSchema = object({
  ...taskFeedbackFields,
  id: uuid(),
  createdAt: text(),
  updatedAt: text(),
  employeeName: text().optional(),
});
export type TaskFeedback = Read<typeof taskFeedbackSchema>;

export const listTaskFeedbackQuerySchema = object({ taskId: uuid() });
/** Changes what the same person already has in the same role: what isn't named stays, and an empty text empties it. */
export const upsertTaskFeedbackInputSchema = object({
  ...taskFeedbackFields,
  rating: taskFeedbackFields.rating.optional(),
  madeOf: madeOf(),
});

export const taskFeedbackOperations = {
  "taskFeedback.list": get("/v1/task-feedback", listTaskFeedbackQuerySchema, itemsOf(taskFeedbackSchema)),
  "taskFeedback.upsert": post("/v1/task-feedback", upsertTaskFeedbackInputSchema, taskFeedbackSchema),
};
