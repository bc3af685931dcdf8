import { expect, test } from "vitest";
import type { Task } from "@/contract/tasks";
import { summarizeTaskGroups, TASK_GROUPS } from "@/rules/tasks/taskGroups";
import { toDisplayTask } from "@/rules/tasks/taskRow";
import type { ListQuery } from "@/ui/records/useList";
import { applyGroupFilter, taskFilters } from "./taskFilters";

const createTask = (fields: Partial<Task>) =>
  toDisplayTask({ id: "1", name: "GSTR-3B", clientId: "silk", startDate: "2026-03-31", ...fields } as Task);
const tasks = [
  createTask({
    businessName: "Silk House",
    serviceName: "GSTR-3B",
    serviceCategory: "GST",
    periodKey: "2026-02",
  }),
  createTask({ businessName: "Cotton Mill", assigneeNames: ["Meera", "Arjun"], targetDate: "2026-04-01" }),
  createTask({ businessName: "Silk House", assigneeNames: ["Arjun"] }),
];

test("the list shows as many tasks of a group as the summary counts, even if another group was shown before", () => {
  const page = { pageIndex: 3, pageSize: 25 };
  let query: ListQuery = { search: "", chosen: { month: "Jan 2020" }, isPanelOpen: false, page };
  const groups = TASK_GROUPS.flatMap(({ id: groupBy }) =>
    summarizeTaskGroups(tasks, groupBy, "2026-04-01").map(({ group, total }) => ({ groupBy, group, total })),
  );
  for (const { total, ...group } of groups) {
    query = applyGroupFilter(query, group);
    const activeFilters = Object.entries(query.chosen).filter(([, value]) => value);
    const matchingTasks = tasks.filter((task) =>
      activeFilters.every(([name, value]) =>
        [taskFilters[name as keyof typeof taskFilters].getValues(task)].flat().includes(value),
      ),
    );
    expect(matchingTasks, `${group.groupBy} ${group.group}`).toHaveLength(total);
  }
});
