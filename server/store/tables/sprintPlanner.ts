import { type SprintPlannerEntry, sprintPlannerEntrySchema } from "@/contract/sprintPlanner";
import { storedAs, table } from "./table";

/** A task that is planned for a day. Other details are read from the task itself. */
export interface PlannedTask extends Pick<SprintPlannerEntry, "id" | "date" | "taskId" | "createdAt"> {
  /** The position in the day's list. */
  sortOrder: number;
}

export const sprintPlannerTables = {
  sprintPlanner: table(storedAs<PlannedTask>(sprintPlannerEntrySchema), {
    parents: { taskId: "tasks" },
    noun: "planned task",
    order: "date",
    resource: "sprint-planner",
  }),
};
