import { defineHandlers } from "@server/api/defineHandlers";
import { taskTitle } from "@server/business/tasks";
import type { Firm } from "@server/store/firm";
import type { PlannedTask } from "@server/store/tables/sprintPlanner";
import type { TaskRecord } from "@server/store/tables/tasks";
import type { SprintPlannerEntry, sprintPlannerOperations } from "@/contract/sprintPlanner";

/** The contract requires a service id, so tasks without a service get this one. */
const NO_SERVICE = "00000000-0000-0000-0000-000000000000";

/** Adds the current details of the tasks. */
function describe(firm: Firm, plannedTasks: PlannedTask[]): SprintPlannerEntry[] {
  const tasks = new Map(
    firm.unrestricted
      .list("tasks", { id: new Set(plannedTasks.map(({ taskId }) => taskId)) })
      .map((task) => [task.id, task]),
  );
  const clients = firm.namesById("clients");
  const services = firm.namesById("services");
  const staff = firm.namesById("staff");
  return plannedTasks.flatMap(({ id, date, taskId, createdAt }) => {
    const task = tasks.get(taskId);
    if (!task) return [];
    const [assigneeId = null] = task.assigneeIds;
    const [reviewerId = null] = task.reviewerIds;
    return {
      id,
      date,
      taskId,
      taskName: task.name,
      clientId: task.clientId,
      businessName: clients.get(task.clientId) ?? "",
      serviceId: task.serviceId ?? NO_SERVICE,
      serviceName: services.get(task.serviceId ?? "") ?? "—",
      taskStartDate: task.startDate,
      taskEndDate: task.endDate ?? null,
      assigneeId,
      assigneeName: staff.get(assigneeId ?? "") ?? null,
      reviewerId,
      reviewerName: staff.get(reviewerId ?? "") ?? null,
      status: task.status,
      createdAt,
    };
  });
}

/** Sorts by day, and each day's tasks in the order in which they were planned. */
const compareBySortOrder = (one: PlannedTask, other: PlannedTask) =>
  one.date === other.date ? one.sortOrder - other.sortOrder : one.date < other.date ? -1 : 1;

const listPlannedTasks = (firm: Firm, from: string, to: string) => ({
  items: describe(firm, firm.list("sprintPlanner", {}, [from, to]).sort(compareBySortOrder)),
});

/** Adds tasks to a day's plan, except for those that are already in it. */
function planTasks(firm: Firm, date: string, tasks: TaskRecord[]): PlannedTask[] {
  const existingEntries = firm.unrestricted.list("sprintPlanner", {}, [date, date]);
  const plannedTaskIds = new Set(existingEntries.map(({ taskId }) => taskId));
  let lastSortOrder = Math.max(0, ...existingEntries.map(({ sortOrder }) => sortOrder));
  return tasks.flatMap((task) => {
    if (plannedTaskIds.has(task.id)) return [];
    plannedTaskIds.add(task.id);
    lastSortOrder += 1;
    const summary = `planned the task ${taskTitle(firm, task)} for ${date}`;
    return firm.add("sprintPlanner", { date, taskId: task.id, sortOrder: lastSortOrder }, { summary });
  });
}

// Users can plan the tasks that they can edit.
export const sprintPlanner = defineHandlers<typeof sprintPlannerOperations>({
  "sprintPlanner.listByDate": {
    right: "sprintPlanner:view",
    run: ({ firm }, { date }) => listPlannedTasks(firm, date, date),
  },
  "sprintPlanner.listRange": {
    right: "sprintPlanner:view",
    run: ({ firm }, { from, to }) => listPlannedTasks(firm, from, to),
  },
  "sprintPlanner.addEntries": {
    right: "task:edit",
    run: ({ firm }, { date, taskIds }) =>
      firm.runInTransaction(() => {
        const tasks = [...new Set(taskIds)].map((id) => firm.getOrThrow("tasks", id));
        return { items: describe(firm, planTasks(firm, date, tasks)) };
      }),
  },
  "sprintPlanner.remove": {
    right: "task:edit",
    run: ({ firm }, { id }) => {
      const { taskId, date } = firm.getOrThrow("sprintPlanner", id);
      const title = taskTitle(firm, firm.getOrThrow("tasks", taskId));
      firm.remove("sprintPlanner", id, { summary: `removed the task ${title} from the plan for ${date}` });
      return {};
    },
  },
});
