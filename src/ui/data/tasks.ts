import { useQueries, useQuery } from "@tanstack/react-query";
import type { TaskFeedbackRole } from "@/contract/choices/taskFeedback";
import type { TaskStatus } from "@/contract/choices/tasks";
import type { PageInput } from "@/contract/registry";
import type { Task } from "@/contract/tasks";
import { peopleOf } from "@/rules/tasks/people";
import { NO_OPTIONS, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { callApi } from "./engine/callApi";
import { untilDeleted } from "./engine/deletion";
import { joinedLists } from "./engine/joinedLists";
import { onNewest } from "./engine/underWay";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";
import { wholeList } from "./engine/wholeList";

export const tasksHttpSource = {
  listOfClient: async (clientId: string) => (await callApi("tasks.list", { clientId })).items,
  get: (id: string) => callApi("tasks.get", { id }),
  remove: (id: string) => untilDeleted(id, callApi("tasks.delete", { id })),
};

export const tasksQuery = wholeList(["tasks", "list"], (held) => callApi("tasks.list", {}, held));

/** Every task that the user may see, the first due first. */
export const useTasks = () => useQuery(tasksQuery);

const clientsOf = (tasks: Task[]): SelectOption[] => {
  const names = new Map(tasks.map(({ clientId, businessName = "" }) => [clientId, businessName]));
  return [...names].map(([value, label]) => ({ value, label }));
};
/** Whom there are tasks for, to choose one of them: whoever works on a task may not see its client otherwise. */
export const useTaskClientOptions = () => useQuery({ ...tasksQuery, select: clientsOf }).data ?? NO_OPTIONS;

export const useClientTasks = (clientId?: string) =>
  useById(["tasks", "client"], tasksHttpSource.listOfClient, clientId);

/** The tasks of several clients, client by client. */
export const useTasksForClients = (clientIds: readonly string[]) =>
  useQueries({
    queries: clientIds.map((id) => ({
      queryKey: ["tasks", "client", id] as const,
      queryFn: () => tasksHttpSource.listOfClient(id),
    })),
    combine: joinedLists<Task>,
  });

export const useTaskDetail = (taskId?: string) =>
  useById(["tasks", "detail"], tasksHttpSource.get, taskId, tasksQuery);

/** For many in a row, whose owner shows them once at their end. */
export const generateTaskForPeriod = (period: PageInput<"tasks.generateForPeriod">) =>
  callApi("tasks.generateForPeriod", period);

export const useCreateTask = () => useChange("tasks.create");
export const useGenerateTaskForPeriod = () => useChange("tasks.generateForPeriod");
export const useDeleteTask = () => useChange("tasks.delete", byId);

export const useUpdateTaskStatus = (id: string) =>
  useChange("tasks.updateStatus", (send, status: TaskStatus) => send({ id, status }));
export const useUpdateTaskBilling = (id: string) =>
  useChange("tasks.updateBilling", (send, changes: Omit<PageInput<"tasks.updateBilling">, "id">) =>
    send({ id, ...changes }),
  );

interface PeopleChange {
  role: TaskFeedbackRole;
  /** Those that the user saw. */
  seen: readonly string[];
  change: (now: readonly string[]) => string[];
}

/** Changes who works on a task or reviews it, as its people stand by then. */
export const useUpdateTaskAssignment = (id: string) =>
  useChange("tasks.updateAssignment", (send, { role, seen, change }: PeopleChange) => {
    const field = role === "Assignee" ? "assigneeIds" : "reviewerIds";
    return onNewest(
      seen,
      async () => peopleOf(await tasksHttpSource.get(id), role).map((person) => person.id),
      (now) => send({ id, [field]: change(now), madeOf: { [field]: now } }),
    );
  });
