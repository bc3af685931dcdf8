import { randomUUID } from "node:crypto";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const { call, client } = asha;
const { id: clientId } = await client("Silk House");
const createTask = (name: string, assigneeIds: string[] = []) =>
  call("tasks.create", { clientId, name, startDate: "2027-01-05", assigneeIds });

const DAY = "2027-01-05";
const planTasks = (taskIds: string[], date = DAY, callAs = call) =>
  callAs("sprintPlanner.addEntries", { date, taskIds });
const listEntries = async (callAs = call) => (await callAs("sprintPlanner.listByDate", { date: DAY })).items;
const listTaskNames = async (callAs = call) => (await listEntries(callAs)).map(({ taskName }) => taskName);

test("a day's plan contains each task once, in the order in which they were planned, with current details", async () => {
  const [audit, books, notice] = [
    await createTask("Audit", [bina.user.id]),
    await createTask("Books"),
    await createTask("Notice"),
  ];
  await planTasks([notice.id, audit.id]);
  expect((await planTasks([audit.id, books.id, books.id])).items).toMatchObject([{ taskName: "Books" }]);
  await planTasks([audit.id], "2027-01-04");
  expect(await listTaskNames()).toEqual(["Notice", "Audit", "Books"]);

  await call("tasks.updateStatus", { id: audit.id, status: "Completed" });
  expect((await listEntries())[1]).toMatchObject({
    businessName: "Silk House",
    serviceId: "00000000-0000-0000-0000-000000000000",
    serviceName: "—",
    assigneeName: "Bina Shah",
    reviewerId: null,
    taskEndDate: null,
    status: "Completed",
  });
  await call("tasks.delete", { id: notice.id });
  await call("sprintPlanner.remove", { id: (await listEntries())[1].id });
  const { items } = await call("sprintPlanner.listRange", { from: "2027-01-04", to: DAY });
  expect(items.map(({ date, taskName }) => [date, taskName])).toEqual([
    ["2027-01-04", "Audit"],
    [DAY, "Audit"],
  ]);
});

test("if one of the tasks doesn't exist or isn't the user's own, none is planned", async () => {
  const [binasTask, ashasTask] = [
    await createTask("Hers", [bina.user.id]),
    await createTask("Others'", [asha.user.id]),
  ];
  const before = await listTaskNames();
  await expect(planTasks([binasTask.id, randomUUID()])).rejects.toThrow("not_found");
  await expect(planTasks([binasTask.id, ashasTask.id], DAY, bina.call)).rejects.toThrow("not_found");
  expect(await listTaskNames()).toEqual(before);

  await planTasks([ashasTask.id]);
  await planTasks([binasTask.id], DAY, bina.call);
  expect(await listTaskNames()).toEqual([...before, "Others'", "Hers"]);
  expect(await listTaskNames(bina.call)).toEqual([...before, "Hers"]);
});
