import { expect, test } from "vitest";
import type { Task } from "@/contract/tasks";
import { groupByMonth, tasksToTag } from "./taskChoice";

const task = (name: string, fields: Partial<Task>) =>
  ({ name, clientId: "textiles", status: "Pending", assigneeIds: ["ravi"], ...fields }) as Task;

test("a colleague's open tasks are offered, or those of a contact's client, and in a client's group that client's alone", () => {
  const tasks = [
    task("own", {}),
    task("done", { status: "Completed" }),
    task("of another client", { clientId: "bakery" }),
    task("somebody else's", { assigneeIds: ["nisha"] }),
    task("by the old field", { assigneeIds: undefined, assigneeId: "ravi" }),
  ];
  const offered = (wanted: Parameters<typeof tasksToTag>[1]) =>
    tasksToTag(tasks, wanted).map(({ name }) => name);
  const ravi = { userId: "ravi", type: "user" } as const;
  expect(offered({ person: ravi, clientId: null })).toEqual(["own", "of another client", "by the old field"]);
  expect(offered({ person: ravi, clientId: "textiles" })).toEqual(["own", "by the old field"]);
  const contact = { userId: "meera", type: "contact" } as const;
  expect(offered({ person: contact, clientId: "textiles" })).toEqual([
    "own",
    "somebody else's",
    "by the old field",
  ]);
  expect(offered({ clientId: "bakery" })).toEqual(["of another client"]);
});

test("months follow each other, whatever stands in a task's dates", () => {
  const tasks = [
    task("April", { startDate: "2027-03-20", targetDate: "2027-04-20" }),
    task("March", { startDate: "2027-03-01" }),
    task("unclear", { startDate: "soon" }),
  ];
  expect(groupByMonth(tasks).map(({ label }) => label)).toEqual(["March 2027", "April 2027", "soon"]);
});
