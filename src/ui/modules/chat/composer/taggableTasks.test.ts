import { expect, test } from "vitest";
import type { Task } from "@/contract/tasks";
import { filterTaggableTasks, groupByMonth } from "./taggableTasks";

const task = (name: string, fields: Partial<Task>) =>
  ({ name, clientId: "textiles", status: "Pending", assigneeIds: ["ravi"], ...fields }) as Task;

test("only open tasks of the participant can be tagged, and in a client group only tasks of this client", () => {
  const tasks = [
    task("own", {}),
    task("done", { status: "Completed" }),
    task("of another client", { clientId: "bakery" }),
    task("somebody else's", { assigneeIds: ["nisha"] }),
    task("by the old field", { assigneeIds: undefined, assigneeId: "ravi" }),
  ];
  const taggableTaskNames = (filter: Parameters<typeof filterTaggableTasks>[1]) =>
    filterTaggableTasks(tasks, filter).map(({ name }) => name);
  const ravi = { userId: "ravi", type: "user" } as const;
  expect(taggableTaskNames({ participant: ravi, clientId: null })).toEqual([
    "own",
    "of another client",
    "by the old field",
  ]);
  expect(taggableTaskNames({ participant: ravi, clientId: "textiles" })).toEqual(["own", "by the old field"]);
  const contact = { userId: "meera", type: "contact" } as const;
  expect(taggableTaskNames({ participant: contact, clientId: "textiles" })).toEqual([
    "own",
    "somebody else's",
    "by the old field",
  ]);
  expect(taggableTaskNames({ clientId: "bakery" })).toEqual(["of another client"]);
});

test("tasks are grouped by month, even if a date is invalid", () => {
  const tasks = [
    task("April", { startDate: "2027-03-20", targetDate: "2027-04-20" }),
    task("March", { startDate: "2027-03-01" }),
    task("unclear", { startDate: "soon" }),
  ];
  expect(groupByMonth(tasks).map(({ label }) => label)).toEqual(["March 2027", "April 2027", "soon"]);
});
