import { defineHandlers } from "@server/api/defineHandlers";
import { taskTitle } from "@server/business/tasks";
import type { Firm } from "@server/store/firm";
import type { PlannedTask } from "@server/store/tables/sprintPlanner";
import type { TaskRecord } from "@server/store/tables/tasks";
import type { SprintPlannerEntry, sprintPlannerOperations } from "@/contract/sprintPlanner";

/** Stands for the service of a task that has none. */
const NO_SERVICE = "00000000-0000-0000-0000-000000000000";

/** Adds what the planner shows of the tasks, as they are now. */
function describe(firm: Firm, planned: PlannedTask[]): SprintPlannerEntry[] {
  const tasks = new Map(
    firm.unrestricted
      .list("tasks", { id: new Set(planned.map(({ taskId }) => taskId)) })
      .map((task) => [task.id, task]),
  );
  const clients = firm.namesById("clients");
  const services = firm.namesById("services");
  const staff = firm.namesById("staff");
  return planned.flatMap(({ id, date, taskId, createdAt }) => {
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

/** Day by day, and each day's as they were planned. */
const inOrder = (one: PlannedTask, other: PlannedTask) =>
  one.date === other.date ? one.sortOrder - other.sortOrder : one.date < other.date ? -1 : 1;

const listDays = (firm: Firm, from: string, to: string) => ({
  items: describe(firm, firm.list("sprintPlanner", {}, [from, to]).sort(inOrder)),
});

/** Plans tasks for a day, each once. */
function plan(firm: Firm, date: string, tasks: TaskRecord[]): PlannedTask[] {
  const there = firm.unrestricted.list("sprintPlanner", {}, [date, date]);
  const planned = new Set(there.map(({ taskId }) => taskId));
  let place = Math.max(0, ...there.map(({ sortOrder }) => sortOrder));
  return tasks.flatMap((task) => {
    if (planned.has(task.id)) return [];
    planned.add(task.id);
    place += 1;
    const summary = `planned the task ${taskTitle(firm, task)} for ${date}`;
    return firm.add("sprintPlanner", { date, taskId: task.id, sortOrder: place }, { summary });
  });
}

// Whoever may change a task may plan it.
export const sprintPlanner = defineHandlers<typeof sprintPlannerOperations>({
  "sprintPlanner.listByDate": {
    right: "sprintPlanner:view",
    run: ({ firm }, { date }) => listDays(firm, date, date),
  },
  "sprintPlanner.listRange": {
    right: "sprintPlanner:view",
    run: ({ firm }, { from, to }) => listDays(firm, from, to),
  },
  "sprintPlanner.addEntries": {
    right: "task:edit",
    run: ({ firm }, { date, taskIds }) =>
      firm.runInTransaction(() => {
        const tasks = [...new Set(taskIds)].map((id) => firm.getOrThrow("tasks", id));
        return { items: describe(firm, plan(firm, date, tasks)) };
      }),
  },
  "sprintPlanner.remove": {
    right: "task:edit",
    run: ({ firm }, { id }) => {
      const { taskId, date } = firm.getOrThrow("sprintPlanner", id);
      const title = taskTitle(firm, firm.getOrThrow("tasks", taskId));
      firm.remove("sprintPlanner", id, { summary: `took the task ${title} off the plan for ${date}` });
      return {};
    },
  },
});
