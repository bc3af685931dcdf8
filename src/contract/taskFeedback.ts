import { taskFeedbackRoles } from "./constants/taskFeedback";
import { type Infer, integer, itemsSchema, madeOf, object, oneOf, text, uuid } from "./fields";
import { get, post } from "./operation";

const taskFeedbackFields = {
  taskId: uuid(),
  /** The staff member who is rated. */
  employeeId: uuid(),
  role: oneOf(taskFeedbackRoles),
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
export type TaskFeedback = Infer<typeof taskFeedbackSchema>;

export const listTaskFeedbackQuerySchema = object({ taskId: uuid() });
/**
 * Adds feedback, or changes the feedback that the employee already has for this role. Missing fields stay as stored,
 * and an empty text clears the feedback.
 */
export const upsertTaskFeedbackInputSchema = object({
  ...taskFeedbackFields,
  rating: taskFeedbackFields.rating.optional(),
  madeOf: madeOf(),
});

export const taskFeedbackOperations = {
  "taskFeedback.list": get("/v1/task-feedback", listTaskFeedbackQuerySchema, itemsSchema(taskFeedbackSchema)),
  "taskFeedback.upsert": post("/v1/task-feedback", upsertTaskFeedbackInputSchema, taskFeedbackSchema),
};
