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

/** A group of the summary that no select stands for: its name is in the search field instead. */
const groupFilter = (groupBy: TaskGroupBy) => ({
  getValues: (task: DisplayTask) => groupKeysOf(task, groupBy),
  replacesSearch: true,
});

const GROUPS = {
  categoryGroup: groupFilter("category"),
  client: groupFilter("client"),
  service: groupFilter("service"),
  month: groupFilter("month"),
  fy: groupFilter("fy"),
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
  ...GROUPS,
};

const FILTER_OF: Record<TaskGroupBy, keyof typeof taskFilters> = {
  assignee: "assignee",
  taskType: "type",
  category: "categoryGroup",
  client: "client",
  service: "service",
  month: "month",
  fy: "fy",
};

/** Asks for one group of the summary, beside what the user has chosen before. */
export function askedForGroup(kept: ListQuery, { groupBy, group }: TaskGroupFilter): ListQuery {
  const filter = FILTER_OF[groupBy];
  // The name of the group before wasn't searched for.
  const search = Object.keys(GROUPS).some((name) => kept.chosen[name]) ? "" : kept.search;
  // Nor shall the person whose row was pressed before narrow what this one counts. What was chosen within it stays.
  const isAnother = kept.chosen[filter] !== group;
  const others = Object.values(FILTER_OF).filter((name) => isAnother || name in GROUPS);
  return {
    search: filter in GROUPS ? group : search,
    chosen: { ...kept.chosen, ...Object.fromEntries(others.map((name) => [name, ""])), [filter]: group },
    isPanelOpen: true,
    page: { ...kept.page, pageIndex: 0 },
  };
}
