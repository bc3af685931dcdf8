import type { Task } from "@/contract/tasks";
import { isOpen } from "@/rules/tasks/isOpen";

type OptionalText = string | undefined;

interface TaskFilter {
  label: string;
  /** The option that turns the filter off. */
  allLabel: string;
  getValues: (task: Task) => OptionalText;
  getLabel: (task: Task) => OptionalText;
}

/** The filters for tasks that can be planned. Each one only offers values of tasks that match the filters before it. */
export const TASK_FILTERS = {
  member: {
    label: "Team member",
    allLabel: "All users",
    getValues: ({ assigneeId }) => assigneeId,
    getLabel: ({ assigneeName }) => assigneeName,
  },
  client: {
    label: "Client",
    allLabel: "All clients",
    getValues: ({ clientId }) => clientId,
    getLabel: ({ businessName }) => businessName,
  },
  service: {
    label: "Service",
    allLabel: "All services",
    getValues: ({ serviceId }) => serviceId,
    getLabel: ({ serviceName }) => serviceName,
  },
  task: { label: "Task", allLabel: "All tasks", getValues: ({ name }) => name, getLabel: ({ name }) => name },
} satisfies Record<string, TaskFilter>;
export type TaskFilterName = keyof typeof TASK_FILTERS;
export const TASK_FILTER_NAMES = Object.keys(TASK_FILTERS) as TaskFilterName[];

/**
 * Returns the filters to change after the user has selected a value for the filter `name`. The filters after it are reset,
 * because their values may not be available any more.
 */
export const taskFiltersAfterSelection = (
  name: TaskFilterName,
  value: string,
): Partial<Record<TaskFilterName, string>> =>
  Object.fromEntries([
    [name, value],
    ...TASK_FILTER_NAMES.slice(TASK_FILTER_NAMES.indexOf(name) + 1).map((laterFilter) => [laterFilter, ""]),
  ]);

/** The options of each filter. `selected` contains the current values. */
export function filterOptions(
  tasks: readonly Task[],
  selected: Partial<Record<string, string>>,
): Record<TaskFilterName, { value: string; label: string }[]> {
  let remainingTasks = tasks;
  const optionsByFilter = TASK_FILTER_NAMES.map((filterName) => {
    const { allLabel, getValues, getLabel }: TaskFilter = TASK_FILTERS[filterName];
    const labels = new Map<string, string>();
    for (const task of remainingTasks) {
      const value = getValues(task);
      if (value && !labels.has(value)) labels.set(value, getLabel(task) ?? value);
    }
    const options = [...labels].map(([value, label]) => ({ value, label }));
    const value = selected[filterName];
    if (value) remainingTasks = remainingTasks.filter((task) => getValues(task) === value);
    options.sort((one, other) => one.label.localeCompare(other.label));
    return [filterName, [{ value: "", label: allLabel }, ...options]];
  });
  return Object.fromEntries(optionsByFilter);
}

/** Completed and cancelled tasks come last, because most tasks of a firm are completed. */
export const sortOpenTasksFirst = (tasks: readonly Task[]): Task[] => [
  ...tasks.filter(isOpen),
  ...tasks.filter((task) => !isOpen(task)),
];
