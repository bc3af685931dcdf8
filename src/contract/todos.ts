import {
  TODO_FILTERS,
  TODO_PRIORITIES,
  TODO_RECURRENCE_ENDS_TYPES,
  TODO_RECURRENCE_FREQUENCIES,
  TODO_STATUSES,
} from "./constants/todos";
import {
  boolean,
  editableFields,
  emptyOutputSchema,
  type Infer,
  idSchema,
  integer,
  itemsSchema,
  listOf,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const recurrenceFields = {
  frequency: oneOf(TODO_RECURRENCE_FREQUENCIES).nullable(),
  /** The day of the month on which the recurrence starts. */
  startDay: integer({ min: 1, max: 31 }).nullable(),
  endsType: oneOf(TODO_RECURRENCE_ENDS_TYPES).nullable(),
  endsDate: text().nullable(),
  /** The number of occurrences, if `endsType` is "after_n". */
  endsCount: integer({ positive: true }).nullable(),
};
const todoRecurrenceSchema = object({ enabled: boolean(), ...recurrenceFields });
export type TodoRecurrence = Infer<typeof todoRecurrenceSchema>;
const todoRecurrenceInputSchema = object({ enabled: boolean(), ...editableFields(recurrenceFields) });

export const todoSchema = object({
  id: uuid(),
  title: text(),
  dueDate: text().nullable(),
  priority: oneOf(TODO_PRIORITIES),
  recurrence: todoRecurrenceSchema,
  tag: text().nullable(),
  clientId: uuid().nullable(),
  clientName: text().nullable(),
  status: oneOf(TODO_STATUSES),
  important: boolean(),
  assignees: listOf(object({ userId: uuid(), displayName: text(), initials: text() })),
  createdBy: uuid(),
  createdAt: text(),
  updatedAt: text(),
});
export type Todo = Infer<typeof todoSchema>;

export const listTodosQuerySchema = object({
  filter: oneOf(TODO_FILTERS).default("my"),
  search: text({ max: 200 }).optional(),
  clientId: uuid().optional(),
  assigneeId: uuid().optional(),
  dueDate: text({ max: 20 }).optional(),
});

const newTodoFields = {
  title: text({ min: 1, max: 300 }),
  dueDate: text().nullable().optional(),
  priority: oneOf(TODO_PRIORITIES).default("medium"),
  recurrence: todoRecurrenceInputSchema.optional(),
  tag: text({ max: 100 }).nullable().optional(),
  clientId: uuid().nullable().optional(),
  important: boolean().default(false),
  assigneeIds: listOf(uuid()).default([]),
};
export const createTodoInputSchema = object(newTodoFields);
export const updateTodoInputSchema = object({ ...editableFields(newTodoFields), id: uuid() });

export const todoOperations = {
  "todos.list": get("/v1/todos", listTodosQuerySchema, itemsSchema(todoSchema)),
  "todos.create": post("/v1/todos", createTodoInputSchema, todoSchema),
  "todos.update": post("/v1/todos/update", updateTodoInputSchema, todoSchema),
  "todos.complete": post("/v1/todos/complete", idSchema, todoSchema),
  /** Deleted to-dos stay in the "deleted" list and can be restored. */
  "todos.delete": post("/v1/todos/delete", idSchema, emptyOutputSchema),
  "todos.restore": post("/v1/todos/restore", idSchema, todoSchema),
};
