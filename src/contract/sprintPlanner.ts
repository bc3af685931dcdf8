import {
  date,
  emptyOutputSchema,
  type Infer,
  idSchema,
  itemsSchema,
  listOf,
  object,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** A task that is planned for a day, with the details that the planner shows. */
export const sprintPlannerEntrySchema = object({
  id: uuid(),
  date: date(),
  taskId: uuid(),
  taskName: text(),
  clientId: uuid(),
  businessName: text(),
  serviceId: uuid(),
  serviceName: text(),
  taskStartDate: date(),
  taskEndDate: date().nullable(),
  assigneeId: uuid().nullable(),
  assigneeName: text().nullable(),
  reviewerId: uuid().nullable(),
  reviewerName: text().nullable(),
  status: text(),
  createdAt: text(),
});
export type SprintPlannerEntry = Infer<typeof sprintPlannerEntrySchema>;

export const listSprintPlannerByDateQuerySchema = object({ date: date() });
export const listSprintPlannerRangeQuerySchema = object({ from: date(), to: date() });
export const listSprintPlannerOutputSchema = itemsSchema(sprintPlannerEntrySchema);
export const addSprintPlannerEntriesInputSchema = object({
  date: date(),
  taskIds: listOf(uuid(), { min: 1 }),
});

export const sprintPlannerOperations = {
  "sprintPlanner.listByDate": get(
    "/v1/sprint-planner",
    listSprintPlannerByDateQuerySchema,
    listSprintPlannerOutputSchema,
  ),
  "sprintPlanner.listRange": get(
    "/v1/sprint-planner/range",
    listSprintPlannerRangeQuerySchema,
    listSprintPlannerOutputSchema,
  ),
  "sprintPlanner.addEntries": post(
    "/v1/sprint-planner",
    addSprintPlannerEntriesInputSchema,
    listSprintPlannerOutputSchema,
  ),
  "sprintPlanner.remove": post("/v1/sprint-planner/delete", idSchema, emptyOutputSchema),
};
