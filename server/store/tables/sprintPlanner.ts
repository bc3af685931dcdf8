import { type SprintPlannerEntry, sprintPlannerEntrySchema } from "@/contract/sprintPlanner";
import { shownAs, table } from "./table";

/** What it shows of its task is read from that each time. */
export interface PlannedTask extends Pick<SprintPlannerEntry, "id" | "date" | "taskId" | "createdAt"> {
  /** Its place among those of the day. */
  sortOrder: number;
}

export const sprintPlannerTables = {
  sprintPlanner: table(shownAs<PlannedTask>(sprintPlannerEntrySchema), {
    of: { taskId: "tasks" },
    noun: "planned task",
    order: "date",
    resource: "sprint-planner",
  }),
};
