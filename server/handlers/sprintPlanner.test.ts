import { randomUUID } from "node:crypto";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const { call, client } = asha;
const { id: clientId } = await client("Silk House");
const openTask = (name: string, assigneeIds: string[] = []) =>
  call("tasks.create", { clientId, name, startDate: "2027-01-05", assigneeIds });

const DAY = "2027-01-05";
const plan = (taskIds: string[], date = DAY, as = call) => as("sprintPlanner.addEntries", { date, taskIds });
const planned = async (as = call) => (await as("sprintPlanner.listByDate", { date: DAY })).items;
const names = async (as = call) => (await planned(as)).map(({ taskName }) => taskName);

test("a day's plan keeps each task once, in the order of planning, and shows it as it is now", async () => {
  const [audit, books, notice] = [
    await openTask("Audit", [bina.user.id]),
    await openTask("Books"),
    await openTask("Notice"),
  ];
  await plan([notice.id, audit.id]);
  expect((await plan([audit.id, books.id, books.id])).items).toMatchObject([{ taskName: "Books" }]);
  await plan([audit.id], "2027-01-04");
  expect(await names()).toEqual(["Notice", "Audit", "Books"]);

  await call("tasks.updateStatus", { id: audit.id, status: "Completed" });
  expect((await planned())[1]).toMatchObject({
    businessName: "Silk House",
    serviceId: "00000000-0000-0000-0000-000000000000",
    serviceName: "—",
    assigneeName: "Bina Shah",
    reviewerId: null,
    taskEndDate: null,
    status: "Completed",
  });
  await call("tasks.delete", { id: notice.id });
  await call("sprintPlanner.remove", { id: (await planned())[1].id });
  const { items } = await call("sprintPlanner.listRange", { from: "2027-01-04", to: DAY });
  expect(items.map(({ date, taskName }) => [date, taskName])).toEqual([
    ["2027-01-04", "Audit"],
    [DAY, "Audit"],
  ]);
});

test("with a task that isn't there nothing is planned, and staff plan only what is theirs", async () => {
  const [hers, others] = [await openTask("Hers", [bina.user.id]), await openTask("Others'", [asha.user.id])];
  const before = await names();
  await expect(plan([hers.id, randomUUID()])).rejects.toThrow("not_found");
  await expect(plan([hers.id, others.id], DAY, bina.call)).rejects.toThrow("not_found");
  expect(await names()).toEqual(before);

  await plan([others.id]);
  await plan([hers.id], DAY, bina.call);
  expect(await names()).toEqual([...before, "Others'", "Hers"]);
  expect(await names(bina.call)).toEqual([...before, "Hers"]);
});
