import { expect, test } from "vitest";
import type { Task } from "@/contract/tasks";
import { searchTasks, tasksOfMember } from "./memberTasks";

const task = (name: string, clientId: string, assigneeIds: string[], businessName?: string) =>
  ({ id: name, name, clientId, assigneeIds, businessName }) as Task;

test("a member's own tasks stand before those of the clients, each once", () => {
  const tasks = [
    task("audit", "silk", []),
    task("return", "mills", ["bina"]),
    task("notice", "mills", ["chetan"], "Deccan Mills"),
    task("ledger", "lobo", ["chetan", "bina"]),
    task("none of his", "others", ["chetan"]),
  ];
  // Assignee and auditor of the same client.
  const found = tasksOfMember("bina", ["mills", "silk", "mills"], tasks);
  expect(found.map(({ name }) => name)).toEqual(["return", "ledger", "notice", "audit"]);
  expect(searchTasks(found, " DECCAN mi ").map(({ name }) => name)).toEqual(["notice"]);
});
