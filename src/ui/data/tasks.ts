import { useQueries, useQuery } from "@tanstack/react-query";
import type { TaskFeedbackRole } from "@/contract/constants/taskFeedback";
import type { TaskStatus } from "@/contract/constants/tasks";
import type { RendererInput } from "@/contract/registry";
import type { Task } from "@/contract/tasks";
import { getTaskPeople } from "@/rules/tasks/taskPeople";
import { OPTIONS_NOT_LOADED, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { callApi } from "./api/callApi";
import { combineLists } from "./api/combineLists";
import { succeedIfDeleted } from "./api/deletion";
import { fullListQuery } from "./api/fullListQuery";
import { retryOnConflict } from "./api/runningChanges";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

export const tasksHttpSource = {
  listOfClient: async (clientId: string) => (await callApi("tasks.list", { clientId })).items,
  get: (id: string) => callApi("tasks.get", { id }),
  remove: (id: string) => succeedIfDeleted(id, callApi("tasks.delete", { id })),
};

export const tasksQuery = fullListQuery(["tasks", "list"], (options) => callApi("tasks.list", {}, options));

/** All tasks that the user may see, sorted by due date. */
export const useTasks = () => useQuery(tasksQuery);

const toClientOptions = (tasks: Task[]): SelectOption[] => {
  const names = new Map(tasks.map(({ clientId, businessName = "" }) => [clientId, businessName]));
  return [...names].map(([value, label]) => ({ value, label }));
};
/**
 * The clients of all tasks that the user may see, as options. Users may have tasks of clients that they can't see
 * otherwise.
 */
export const useTaskClientOptions = () =>
  useQuery({ ...tasksQuery, select: toClientOptions }).data ?? OPTIONS_NOT_LOADED;

export const useClientTasks = (clientId?: string) =>
  useQueryById(["tasks", "client"], tasksHttpSource.listOfClient, clientId);

/** The tasks of several clients, in the order of `clientIds`. */
export const useTasksForClients = (clientIds: readonly string[]) =>
  useQueries({
    queries: clientIds.map((id) => ({
      queryKey: ["tasks", "client", id] as const,
      queryFn: () => tasksHttpSource.listOfClient(id),
    })),
    combine: combineLists<Task>,
  });

export const useTaskDetail = (taskId?: string) =>
  useQueryById(["tasks", "detail"], tasksHttpSource.get, taskId, tasksQuery);

/** For creating many tasks in a row. The caller refreshes the screens once at the end. */
export const generateTaskForPeriod = (period: RendererInput<"tasks.generateForPeriod">) =>
  callApi("tasks.generateForPeriod", period);

export const useCreateTask = () => useApiMutation("tasks.create");
export const useGenerateTaskForPeriod = () => useApiMutation("tasks.generateForPeriod");
export const useDeleteTask = () => useApiMutation("tasks.delete", sendId);

export const useUpdateTaskStatus = (id: string) =>
  useApiMutation("tasks.updateStatus", (send, status: TaskStatus) => send({ id, status }));
export const useUpdateTaskBilling = (id: string) =>
  useApiMutation("tasks.updateBilling", (send, changes: Omit<RendererInput<"tasks.updateBilling">, "id">) =>
    send({ id, ...changes }),
  );

interface PeopleChange {
  role: TaskFeedbackRole;
  /** The ids of the assignees or reviewers that the user saw while editing. */
  original: readonly string[];
  change: (storedIds: readonly string[]) => string[];
}

/** Applies a change to the latest stored assignees or reviewers of a task. */
export const useUpdateTaskAssignment = (id: string) =>
  useApiMutation("tasks.updateAssignment", (send, { role, original, change }: PeopleChange) => {
    const field = role === "Assignee" ? "assigneeIds" : "reviewerIds";
    return retryOnConflict(
      original,
      async () => getTaskPeople(await tasksHttpSource.get(id), role).map((person) => person.id),
      (storedIds) => send({ id, [field]: change(storedIds), madeOf: { [field]: storedIds } }),
    );
  });
