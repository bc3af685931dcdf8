import { expect, test } from "vitest";
import type { Task } from "@/contract/tasks";
import { countTasks, countTasksByGroup } from "./taskReport";

const TODAY = "2026-12-21";
const task = (changes: Partial<Task>) =>
  ({
    status: "Pending",
    clientId: "silk",
    businessName: "Silk House",
    targetDate: TODAY,
    ...changes,
  }) as Task;
const meera = { assigneeIds: ["m"], assigneeNames: ["Meera"] };

const tasks = [
  task({}),
  task({ ...meera, targetDate: "2026-12-20", status: "On Hold" }),
  task({
    assigneeIds: ["m", "a"],
    assigneeNames: ["Meera", "Arjun"],
    status: "Completed",
    targetDate: "2026-01-01",
  }),
  task({ ...meera, serviceId: "gst", serviceName: "GSTR-1", status: "Cancelled", targetDate: "2026-01-01" }),
  task({ ...meera, targetDate: undefined }),
];

test("an open task is overdue from the day after its due date", () => {
  expect(countTasks(tasks, TODAY)).toEqual({ total: 5, open: 3, completed: 1, overdue: 1 });
});

test("a task counts for each assignee, and tasks without an assignee or a service have their own group", () => {
  const totals = (groupBy: "user" | "service") =>
    countTasksByGroup(tasks, groupBy, TODAY).map(({ name, total }) => [name, total]);
  expect(totals("user")).toEqual([
    ["Meera", 4],
    ["Unassigned", 1],
    ["Arjun", 1],
  ]);
  expect(totals("service")).toEqual([
    ["No Service", 4],
    ["GSTR-1", 1],
  ]);
});
