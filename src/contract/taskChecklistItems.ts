import {
  boolean,
  emptyOutputSchema,
  type Infer,
  idSchema,
  integer,
  itemsSchema,
  object,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

export const taskChecklistItemSchema = object({
  id: uuid(),
  taskId: uuid(),
  title: text(),
  completed: boolean(),
  sortOrder: integer(),
  createdAt: text(),
  updatedAt: text(),
});
export type TaskChecklistItem = Infer<typeof taskChecklistItemSchema>;

const titleSchema = text({ min: 1, max: 200 });

export const listTaskChecklistItemsQuerySchema = object({ taskId: uuid() });
export const listTaskChecklistItemsOutputSchema = itemsSchema(taskChecklistItemSchema);
export const createTaskChecklistItemInputSchema = object({ taskId: uuid(), title: titleSchema });
export const updateTaskChecklistItemInputSchema = object({
  id: uuid(),
  title: titleSchema.optional(),
  completed: boolean().optional(),
});
export const markAllTaskChecklistItemsInputSchema = object({ taskId: uuid(), completed: boolean() });

export const taskChecklistItemOperations = {
  "taskChecklistItems.list": get(
    "/v1/task-checklist-items",
    listTaskChecklistItemsQuerySchema,
    listTaskChecklistItemsOutputSchema,
  ),
  "taskChecklistItems.create": post(
    "/v1/task-checklist-items",
    createTaskChecklistItemInputSchema,
    taskChecklistItemSchema,
  ),
  "taskChecklistItems.update": post(
    "/v1/task-checklist-items/update",
    updateTaskChecklistItemInputSchema,
    taskChecklistItemSchema,
  ),
  "taskChecklistItems.markAll": post(
    "/v1/task-checklist-items/mark-all",
    markAllTaskChecklistItemsInputSchema,
    listTaskChecklistItemsOutputSchema,
  ),
  "taskChecklistItems.delete": post("/v1/task-checklist-items/delete", idSchema, emptyOutputSchema),
};
