import { expect, test } from "vitest";
import { summarizeTaskGroups } from "./taskGroups";
import type { DisplayTask } from "./taskRow";

const TODAY = "2026-08-10";
const task = (changes: Partial<DisplayTask>): DisplayTask => ({
  id: "1",
  displayId: "#TSK1",
  name: "GSTR-3B",
  clientName: "Silk House",
  clientCode: "",
  service: "GSTR-3B",
  category: "GST",
  assigneeNames: ["Meera"],
  reviewerNames: [],
  type: "One-Time",
  status: "Pending",
  billingStatus: "Non Billable",
  targetDate: TODAY,
  ...changes,
});

const tasks = [
  task({}),
  task({ assigneeNames: ["Meera", "Arjun"], targetDate: "2026-08-09", status: "Return for Correction" }),
  // Two assignees with the same name count as one.
  task({ assigneeNames: ["Arjun", "Arjun"], targetDate: "2026-03-31", status: "Completed" }),
  task({ assigneeNames: ["Arjun"], targetDate: "2026-04-01", status: "Cancelled" }),
];

test("a task counts for each assignee, and an open task is overdue from the day after its due date", () => {
  const [idle, meera, arjun] = summarizeTaskGroups(tasks, "assignee", TODAY, ["Zoya"]);
  expect(idle).toMatchObject({ group: "Zoya", total: 0 });
  expect(meera).toMatchObject({ group: "Meera", pending: 1, dueToday: 1, overdue: 1, total: 2 });
  expect(arjun).toMatchObject({ group: "Arjun", completed: 1, dueToday: 0, overdue: 1, total: 3 });
  const years = summarizeTaskGroups(tasks, "fy", TODAY).map(({ group, total }) => [group, total]);
  expect(years).toEqual([
    ["FY 2026-27", 3],
    ["FY 2025-26", 1],
  ]);
});
