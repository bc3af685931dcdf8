import { expect, test } from "vitest";
import type { Task } from "@/contract/tasks";
import { summarizeTaskGroups, TASK_GROUPS } from "@/rules/tasks/taskGroups";
import { toDisplayTask } from "@/rules/tasks/taskRow";
import type { ListQuery } from "@/ui/records/useList";
import { askedForGroup, taskFilters } from "./taskQuestion";

const task = (fields: Partial<Task>) =>
  toDisplayTask({ id: "1", name: "GSTR-3B", clientId: "silk", startDate: "2026-03-31", ...fields } as Task);
const tasks = [
  task({ businessName: "Silk House", serviceName: "GSTR-3B", serviceCategory: "GST", periodKey: "2026-02" }),
  task({ businessName: "Cotton Mill", assigneeNames: ["Meera", "Arjun"], targetDate: "2026-04-01" }),
  task({ businessName: "Silk House", assigneeNames: ["Arjun"] }),
];

test("the list finds as many tasks of a group as the summary counts, whatever group was asked for before", () => {
  const page = { pageIndex: 3, pageSize: 25 };
  let question: ListQuery = { search: "", chosen: { month: "Jan 2020" }, isPanelOpen: false, page };
  const groups = TASK_GROUPS.flatMap(({ id: groupBy }) =>
    summarizeTaskGroups(tasks, groupBy, "2026-04-01").map(({ group, total }) => ({ groupBy, group, total })),
  );
  for (const { total, ...group } of groups) {
    question = askedForGroup(question, group);
    const inForce = Object.entries(question.chosen).filter(([, value]) => value);
    const found = tasks.filter((one) =>
      inForce.every(([name, value]) =>
        [taskFilters[name as keyof typeof taskFilters].getValues(one)].flat().includes(value),
      ),
    );
    expect(found, `${group.groupBy} ${group.group}`).toHaveLength(total);
  }
});
