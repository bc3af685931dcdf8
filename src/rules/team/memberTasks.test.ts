import { expect, test } from "vitest";
import type { Task } from "@/contract/tasks";
import { searchTasks, tasksOfMember } from "./memberTasks";

const task = (name: string, clientId: string, assigneeIds: string[], businessName?: string) =>
  ({ id: name, name, clientId, assigneeIds, businessName }) as Task;

test("a staff member's own tasks come first, and each task only once", () => {
  const tasks = [
    task("audit", "silk", []),
    task("return", "mills", ["bina"]),
    task("notice", "mills", ["chetan"], "Deccan Mills"),
    task("ledger", "lobo", ["chetan", "bina"]),
    task("another member's", "others", ["chetan"]),
  ];
  // Bina is both assignee and auditor of "mills", so its id occurs twice.
  const found = tasksOfMember("bina", ["mills", "silk", "mills"], tasks);
  expect(found.map(({ name }) => name)).toEqual(["return", "ledger", "notice", "audit"]);
  expect(searchTasks(found, " DECCAN mi ").map(({ name }) => name)).toEqual(["notice"]);
});
