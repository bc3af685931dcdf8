import type { Task } from "@/contract/tasks";
import { isOpen } from "@/rules/tasks/isOpen";

type Text = string | undefined;

interface TaskFilter {
  label: string;
  /** What the list offers while nothing is chosen. */
  allLabel: string;
  getValues: (task: Task) => Text;
  name: (task: Task) => Text;
}

/** What narrows the tasks that can be planned, each within what those before it leave. */
export const TASK_FILTERS = {
  member: {
    label: "Team member",
    allLabel: "All users",
    getValues: ({ assigneeId }) => assigneeId,
    name: ({ assigneeName }) => assigneeName,
  },
  client: {
    label: "Client",
    allLabel: "All clients",
    getValues: ({ clientId }) => clientId,
    name: ({ businessName }) => businessName,
  },
  service: {
    label: "Service",
    allLabel: "All services",
    getValues: ({ serviceId }) => serviceId,
    name: ({ serviceName }) => serviceName,
  },
  task: { label: "Task", allLabel: "All tasks", getValues: ({ name }) => name, name: ({ name }) => name },
} satisfies Record<string, TaskFilter>;
export type TaskFilterName = keyof typeof TASK_FILTERS;
export const TASK_FILTER_NAMES = Object.keys(TASK_FILTERS) as TaskFilterName[];

/** A choice, which frees the filters after it: what they held may not be among what is left. */
export const selectTaskFilter = (
  name: TaskFilterName,
  value: string,
): Partial<Record<TaskFilterName, string>> =>
  Object.fromEntries([
    [name, value],
    ...TASK_FILTER_NAMES.slice(TASK_FILTER_NAMES.indexOf(name) + 1).map((later) => [later, ""]),
  ]);

/** What each filter offers: what the tasks hold that those before it let through. */
export function filterOptions(
  tasks: readonly Task[],
  chosen: Partial<Record<string, string>>,
): Record<TaskFilterName, { value: string; label: string }[]> {
  let left = tasks;
  const offered = TASK_FILTER_NAMES.map((filterName) => {
    const { allLabel, getValues, name }: TaskFilter = TASK_FILTERS[filterName];
    const labels = new Map<string, string>();
    for (const task of left) {
      const value = getValues(task);
      if (value && !labels.has(value)) labels.set(value, name(task) ?? value);
    }
    const options = [...labels].map(([value, label]) => ({ value, label }));
    const value = chosen[filterName];
    if (value) left = left.filter((task) => getValues(task) === value);
    options.sort((one, other) => one.label.localeCompare(other.label));
    return [filterName, [{ value: "", label: allLabel }, ...options]];
  });
  return Object.fromEntries(offered);
}

/** Most tasks of a firm are done: those that wait to be planned come before them. */
export const sortOpenTasksFirst = (tasks: readonly Task[]): Task[] => [
  ...tasks.filter(isOpen),
  ...tasks.filter((task) => !isOpen(task)),
];
