import { expect, test } from "vitest";
import type { Task } from "@/contract/tasks";
import { getTaskPeople, mergeIdChanges } from "./taskPeople";

test("people are named by their place in the list, or the single one where there is no list", () => {
  const cases: [Partial<Task>, string[]][] = [
    [{ assigneeIds: ["a", "b", "c"], assigneeNames: ["Asha", ""], assigneeId: "z" }, ["Asha", "—", "—"]],
    [{ assigneeId: "a", assigneeName: "Asha" }, ["Asha"]],
    [{ assigneeIds: [], assigneeNames: [], reviewerId: "b", reviewerName: "Bina" }, []],
  ];
  for (const [task, names] of cases) {
    expect(getTaskPeople(task as Task, "Assignee").map(({ name }) => name)).toEqual(names);
  }
});

test("two who change a task's people at once keep each other's changes", () => {
  const before = ["asha", "bina"];
  const chosen = ["bina", "chetan"];
  expect(mergeIdChanges(chosen, before, before)).toEqual(chosen);
  expect(mergeIdChanges(chosen, before, ["asha", "divya"])).toEqual(["chetan", "divya"]);
});
