import { expect, test } from "vitest";
import type { Task } from "@/contract/tasks";
import { peopleOf } from "./people";

test("people are named by their place in the list, or the single one where there is no list", () => {
  const cases: [Partial<Task>, string[]][] = [
    [{ assigneeIds: ["a", "b", "c"], assigneeNames: ["Asha", ""], assigneeId: "z" }, ["Asha", "—", "—"]],
    [{ assigneeId: "a", assigneeName: "Asha" }, ["Asha"]],
    [{ assigneeIds: [], assigneeNames: [], reviewerId: "b", reviewerName: "Bina" }, []],
  ];
  for (const [task, names] of cases) {
    expect(peopleOf(task as Task, "Assignee").map(({ name }) => name)).toEqual(names);
  }
});
