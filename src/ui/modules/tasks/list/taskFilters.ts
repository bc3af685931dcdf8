import { taskStatuses } from "@/contract/constants/tasks";
import { groupKeysOf, type TaskGroupBy, type TaskGroupFilter } from "@/rules/tasks/taskGroups";
import type { DisplayTask } from "@/rules/tasks/taskRow";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import type { ListQuery } from "@/ui/records/useList";

export const getSearchTexts = (task: DisplayTask) => [
  [
    task.displayId,
    task.name,
    task.clientName,
    task.clientCode,
    task.service,
    task.category,
    ...task.assigneeNames,
    ...task.reviewerNames,
  ].join(" "),
];

/** A filter for groups of the summary that have no select in the list. The search field shows the group's name. */
const createGroupFilter = (groupBy: TaskGroupBy) => ({
  getValues: (task: DisplayTask) => groupKeysOf(task, groupBy),
  replacesSearch: true,
});

const GROUP_FILTERS = {
  categoryGroup: createGroupFilter("category"),
  client: createGroupFilter("client"),
  service: createGroupFilter("service"),
  month: createGroupFilter("month"),
  fy: createGroupFilter("fy"),
};

export const taskFilters = {
  category: { getValues: ({ category }: DisplayTask) => category },
  status: {
    getValues: ({ status }: DisplayTask) => status,
    allLabel: "All statuses",
    label: "Status",
    options: optionsFromNames(taskStatuses),
  },
  type: {
    getValues: ({ type }: DisplayTask) => type,
    allLabel: "All types",
    label: "Type",
    options: [
      { value: "One-Time", label: "One-Time Task" },
      { value: "Recurring", label: "Recurring Task" },
    ],
  },
  billing: {
    getValues: ({ billingStatus }: DisplayTask) => [
      billingStatus,
      billingStatus !== "Non Billable" && "Billable",
    ],
    allLabel: "All",
    label: "Billing",
    options: optionsFromNames(["Billable", "Non Billable", "Ready to Bill", "Billed"]),
  },
  assignee: {
    getValues: ({ assigneeNames }: DisplayTask) => assigneeNames,
    allLabel: "Anyone",
    label: "Assignee",
  },
  ...GROUP_FILTERS,
};

const FILTER_NAMES: Record<TaskGroupBy, keyof typeof taskFilters> = {
  assignee: "assignee",
  taskType: "type",
  category: "categoryGroup",
  client: "client",
  service: "service",
  month: "month",
  fy: "fy",
};

/** Filters the list by a group of the summary. Filters that have nothing to do with groups stay, such as the status. */
export function applyGroupFilter(storedQuery: ListQuery, { groupBy, group }: TaskGroupFilter): ListQuery {
  const filterName = FILTER_NAMES[groupBy];
  // While a group's filter is active, the search field contains the group's name. That isn't a search for other groups.
  const search = Object.keys(GROUP_FILTERS).some((name) => storedQuery.chosen[name])
    ? ""
    : storedQuery.search;
  // Clears the filter for the group that was shown before. If the user only returns to the same group, the filters that
  // they have added stay.
  const isOtherGroup = storedQuery.chosen[filterName] !== group;
  const filtersToClear = Object.values(FILTER_NAMES).filter((name) => isOtherGroup || name in GROUP_FILTERS);
  return {
    search: filterName in GROUP_FILTERS ? group : search,
    chosen: {
      ...storedQuery.chosen,
      ...Object.fromEntries(filtersToClear.map((name) => [name, ""])),
      [filterName]: group,
    },
    isPanelOpen: true,
    page: { ...storedQuery.page, pageIndex: 0 },
  };
}
