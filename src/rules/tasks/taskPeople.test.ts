import { expect, test } from "vitest";
import type { Task } from "@/contract/tasks";
import { getTaskPeople, mergeIdChanges } from "./taskPeople";

test("names are matched to ids by position, and tasks without a list have a single assignee", () => {
  const cases: [Partial<Task>, string[]][] = [
    [{ assigneeIds: ["a", "b", "c"], assigneeNames: ["Asha", ""], assigneeId: "z" }, ["Asha", "—", "—"]],
    [{ assigneeId: "a", assigneeName: "Asha" }, ["Asha"]],
    [{ assigneeIds: [], assigneeNames: [], reviewerId: "b", reviewerName: "Bina" }, []],
  ];
  for (const [task, names] of cases) {
    expect(getTaskPeople(task as Task, "Assignee").map(({ name }) => name)).toEqual(names);
  }
});

test("merges changes of two users to a task's assignees", () => {
  const before = ["asha", "bina"];
  const chosen = ["bina", "chetan"];
  expect(mergeIdChanges(chosen, before, before)).toEqual(chosen);
  expect(mergeIdChanges(chosen, before, ["asha", "divya"])).toEqual(["chetan", "divya"]);
});
