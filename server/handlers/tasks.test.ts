import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";

const server = await startTestServer({ accessTokenSeconds: 400 * 24 * 3600 });
// 10 August 2026, 10:00 in India.
server.advanceClock((Date.parse("2026-08-10T04:30:00Z") - Date.parse(server.context.clock.now())) / 1000);

let firms = 0;
async function openFirm() {
  const firm = await server.openFirm("Rao & Co.", `asha${++firms}@rao.example`);
  const { call, user } = firm;
  return {
    ...firm,
    hire: (role: string, name: string, reportingTo?: string) => server.hire(user, role, name, reportingTo),
    service: (name: string, fields: Partial<Input<"services.create">> = {}) =>
      call("services.create", { name, category: "GST", frequency: "Monthly", ...fields }),
    task: (clientId: string, name: string, fields: Partial<Input<"tasks.create">> = {}) =>
      call("tasks.create", { clientId, name, startDate: "2026-08-10", ...fields }),
    enroll: (clientId: string, serviceId: string, fields = {}) =>
      call("clientServiceEnrollments.toggle", { clientId, serviceId, enabled: true, ...fields }),
  };
}

test("a task joins its client and people, the single person first, and those who left stay on it", async () => {
  const { call, user, client, task, hire } = await openFirm();
  const [bina, chetan] = [await hire("Employee", "Bina Shah"), await hire("Employee", "Chetan Das")];
  const { id: clientId } = await client("Silk House");
  const people = [chetan.user.id, bina.user.id];
  const created = await task(clientId, "Reply to notice", { assigneeId: bina.user.id, assigneeIds: people });
  expect(created).toMatchObject({
    status: "Pending",
    billingStatus: "Not Billed",
    paymentStatus: "Not Paid",
    filingStatus: "Not Filed",
    businessName: "Silk House",
    clientCode: "CL-0001",
    assigneeId: bina.user.id,
    assigneeNames: ["Bina Shah", "Chetan Das"],
    reviewerIds: [],
    reviewerNames: [],
  });

  const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  firm.write("staff", { ...firm.get("staff", bina.user.id)!, status: "suspended" });
  const assign = (ids: string[]) => call("tasks.updateAssignment", { id: created.id, assigneeIds: ids });
  expect((await assign([...people, user.id])).assigneeNames).toEqual(["Chetan Das", "Bina Shah", "Asha Rao"]);
  expect(await assign([])).toMatchObject({ assigneeIds: [], assigneeNames: [] });
  expect(await call("tasks.get", { id: created.id })).not.toHaveProperty("assigneeId");
  await expect(assign([bina.user.id])).rejects.toThrow("Bina Shah has left the firm");
  // Every screen, digest and agent goes by the target date.
  expect(await task(clientId, "Audit", { endDate: "2026-08-28" })).toMatchObject({
    targetDate: "2026-08-28",
  });
  await expect(task(clientId, "Tomorrow", { targetDate: "2026-02-30" })).rejects.toMatchObject({
    error: { fieldErrors: { targetDate: ["2026-02-30 is no day of the calendar."] } },
  });
});

test("the list says what each task says, whatever has changed of it or of what it names", async () => {
  const { call, user, client, service, task, hire } = await openFirm();
  const { id: clientId } = await client("Silk House");
  const bina = await hire("Employee", "Bina Shah");
  const { id: serviceId } = await service("GSTR-3B");
  const { id } = await task(clientId, "July", { serviceId, assigneeId: bina.user.id });
  await task((await client("Asha Traders")).id, "Reply to notice");
  const changes = [
    () => call("clients.update", { id: clientId, businessName: "Silk Mill" }),
    () => call("services.update", { id: serviceId, name: "GSTR-1" }),
    () => call("team.update", { id: bina.user.id, displayName: "Bina Rao" }),
    () => call("tasks.updateStatus", { id, status: "In Progress" }),
    () => call("tasks.updateAssignment", { id, reviewerIds: [user.id] }),
  ];
  const listed = async () => (await call("tasks.list", {})).items;
  let before = await listed();
  for (const change of changes) {
    await change();
    const after = await listed();
    expect(after).not.toEqual(before);
    expect(after).toEqual(await Promise.all(after.map((each) => call("tasks.get", { id: each.id }))));
    before = after;
  }
});

test("a period's task takes name, days and people from service, terms and client, and comes once", async () => {
  const { call, user, client, service, hire, enroll } = await openFirm();
  const { id: clientId } = await client("Silk House");
  const [bina, chetan] = [await hire("Employee", "Bina Shah"), await hire("Employee", "Chetan Das")];
  await call("clientAssignees.add", { clientId, userId: bina.user.id, role: "Assignee" });
  await call("clientAssignees.add", { clientId, userId: chetan.user.id, role: "Auditor" });
  const { id: serviceId } = await service("GSTR-3B", { startDay: 1, targetDueDay: 18, endDay: 22 });
  await enroll(clientId, serviceId, { targetDueDay: 20 });
  const overrides = [{ periodKey: "2026-07", startDay: 3, endDay: 25 }];
  await call("services.saveSchedule", { serviceId, overrides });
  const generate = (periodKey: string, more = {}) =>
    call("tasks.generateForPeriod", { clientId, serviceId, periodKey, startDate: "2026-08-01", ...more });

  expect(await generate("2026-07", { extraReviewerIds: [user.id, chetan.user.id] })).toMatchObject({
    name: "GSTR-3B - Jul 2026",
    startDate: "2026-08-03",
    targetDate: "2026-08-20",
    endDate: "2026-08-25",
    assigneeNames: ["Bina Shah"],
    reviewerNames: ["Chetan Das", "Asha Rao"],
    serviceCategory: "GST",
    isRecurringService: true,
    serviceFrequency: "Monthly",
  });
  await expect(generate("2026-07")).rejects.toThrow("conflict");
  for (const key of ["2026-Q1", "2026", "soon", ""]) {
    await expect(generate(key), key).rejects.toThrow("validation_failed");
  }
  await call("services.delete", { id: serviceId });
  const [kept] = (await call("tasks.list", { clientId })).items;
  expect(kept).toMatchObject({ serviceName: "GSTR-3B", serviceCategory: "GST" });
  expect((await call("clientServiceEnrollments.list", { clientId })).items).toEqual([]);

  const { id: longId } = await service("L".repeat(200), { frequency: "Yearly", dueTiming: "Within period" });
  const long = await generate("2026", { serviceId: longId });
  expect(long.name).toMatch(/^L+ - FY 2026-27$/);
  expect(long.name).toHaveLength(200);
  expect(long).not.toHaveProperty("targetDate");
});

test("whoever is newly on a task is told, unless he put himself there or the month is over", async () => {
  const { call, user, client, service, task, hire } = await openFirm();
  const [bina, chetan] = [await hire("Manager", "Bina Shah"), await hire("Employee", "Chetan Das")];
  const { id: clientId } = await client("Silk House");
  const windows = await Promise.all(
    [bina, chetan].map(({ accessToken }) => server.connectWindow(accessToken)),
  );
  const told = () =>
    windows.map((window) => window.receivedEvents("notify").map(({ notification }) => notification.body));

  const people = { assigneeIds: [bina.user.id], reviewerIds: [user.id] };
  const { id } = await task(clientId, "Reply to notice", people);
  const { id: serviceId } = await service("GSTR-3B");
  const period = { clientId, serviceId, assigneeIds: [bina.user.id, chetan.user.id] };
  await call("tasks.generateForPeriod", { ...period, periodKey: "2026-06", startDate: "2026-07-01" });
  await bina.call("tasks.updateAssignment", { id, assigneeIds: [bina.user.id, chetan.user.id] });
  await bina.call("tasks.updateAssignment", { id, reviewerIds: [bina.user.id, chetan.user.id] });
  await expect.poll(told).toEqual([["Reply to notice for Silk House"], ["Reply to notice for Silk House"]]);
  const target = { kind: "task", taskId: id, title: "Reply to notice" };
  expect(windows[1].receivedEvents("notify")[0].notification).toMatchObject({
    kind: "task.assigned",
    target,
  });
  for (const window of windows) window.close();
});

test("members see their own tasks and nobody's, or all when the firm says so", async () => {
  const { call, client, task, hire } = await openFirm();
  const [bina, chetan] = [await hire("Employee", "Bina Shah"), await hire("Employee", "Chetan Das")];
  const { id: clientId } = await client("Silk House");
  const add = async (name: string, targetDate: string, fields = {}) =>
    (await task(clientId, name, { targetDate, ...fields })).id;
  const his = await add("Chetan's", "2026-08-14", { assigneeIds: [chetan.user.id] });
  await add("Reviewed", "2026-08-13", { assigneeIds: [chetan.user.id], reviewerIds: [bina.user.id] });
  await add("Nobody's", "2026-08-12");
  const seen = async (as: typeof call, more = {}) =>
    (await as("tasks.list", more)).items.map(({ name }) => name);
  // Also where only some of the controls were ever stored.
  const restrict = (value: object) =>
    call("settings.set", { key: "access_controls", scope: "tenant", value });
  await restrict({ passwordMasking: true });
  expect(await seen(call)).toEqual(["Nobody's", "Reviewed", "Chetan's"]);
  expect(await seen(bina.call)).toEqual(["Nobody's", "Reviewed"]);
  expect(await seen(call, { assigneeId: chetan.user.id })).toEqual(["Reviewed", "Chetan's"]);
  await expect(bina.call("tasks.get", { id: his })).rejects.toThrow("not_found");

  // Nobody's task names its client, whom she may not see now.
  await restrict({ clientAccessRestriction: "assigned" });
  expect(await seen(bina.call)).toEqual(["Reviewed"]);

  await restrict({ taskAccessRestriction: "all" });
  expect(await seen(bina.call)).toHaveLength(3);
  const finish = (id: string) => bina.call("tasks.updateStatus", { id, status: "Completed" });
  await expect(finish(his)).rejects.toThrow("forbidden");

  // Given to somebody else, the task takes along what he put there.
  const { id } = await chetan.call("taskChecklistItems.create", { taskId: his, title: "Reconcile" });
  const tick = (completed: boolean) => chetan.call("taskChecklistItems.update", { id, completed });
  await tick(true);
  await call("tasks.updateAssignment", { id: his, assigneeIds: [bina.user.id] });
  await expect(tick(false)).rejects.toThrow("forbidden");
});

test("whoever adds a task that names nobody goes on seeing it", async () => {
  const { call, client, hire } = await openFirm();
  const [bina, chetan] = [await hire("Employee", "Bina Shah"), await hire("Employee", "Chetan Das")];
  const { id: clientId } = await client("Silk House");
  await call("clientAssignees.add", { clientId, userId: chetan.user.id, role: "Assignee" });
  const add = async (as: typeof call, fields = {}) =>
    (await as("tasks.create", { clientId, name: "Audit", startDate: "2026-08-10", ...fields })).assigneeIds;
  expect(await add(bina.call)).toEqual([chetan.user.id, bina.user.id]);
  expect((await bina.call("tasks.list", {})).items).toHaveLength(1);
  expect(await add(bina.call, { assigneeIds: [chetan.user.id] })).toEqual([chetan.user.id]);
  for (const { call: as } of [{ call }, chetan]) expect(await add(as)).toEqual([chetan.user.id]);
});

test("finished work stays finished when it was, whoever marks, bills or reassigns it later", async () => {
  const { call, user, client, task } = await openFirm();
  const { id: clientId } = await client("Silk House");
  const { id } = await task(clientId, "GSTR-9");
  const { updatedAt } = await call("tasks.updateStatus", { id, status: "Completed" });
  await call("tasks.updateBilling", { id, udinNumber: "26012345" });
  await call("tasks.updateAssignment", { id, reviewerIds: [user.id] });
  const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Co." });
  const invoice = await call("invoices.create", {
    billingOrgId,
    clientId,
    documentType: "invoice",
    issueDate: "2026-08-10",
    dueDate: "2026-08-25",
    lineItems: [{ description: "GSTR-9", price: 500, taskId: id }],
  });
  const allocations = [{ invoiceId: invoice.id, amountApplied: 500 }];
  await call("payments.record", {
    billingOrgId,
    clientId,
    method: "Cash",
    paymentDate: "2026-08-10",
    amount: 500,
    allocations,
  });
  expect(await call("tasks.get", { id })).toMatchObject({
    billingStatus: "Billed",
    reviewerNames: ["Asha Rao"],
    udinNumber: "26012345",
    updatedAt,
  });
});

test("the day of filing comes and goes with its mark, and emptied texts are gone", async () => {
  const { call, client, task } = await openFirm();
  const { id } = await task((await client("Silk House")).id, "GSTR-9");
  const update = (changes: object) => call("tasks.updateBilling", { id, ...changes });
  const filed = {
    filingStatus: "Filed",
    filingNo: "AA2707",
    udinNumber: "26012345",
    udinGeneratedOn: "2026-08-09",
  };
  await expect(update({ udinGeneratedOn: "2026-08-11" })).rejects.toThrow("still to come");
  expect(await update(filed)).toMatchObject({ ...filed, filedDate: "2026-08-10" });
  server.advanceClock(24 * 3600);
  expect(await update({ filingStatus: "Filed" })).toMatchObject({ filedDate: "2026-08-10" });
  const emptied = await update({ filingStatus: "Not Applicable", udinNumber: "", udinGeneratedOn: "" });
  expect(Object.keys(emptied)).toEqual(
    expect.not.arrayContaining(["filedDate", "udinNumber", "udinGeneratedOn"]),
  );
  expect(emptied).toMatchObject({ filingNo: "AA2707" });
  const { items } = await call("auditLog.list", { entityType: "task", entityId: id });
  expect(items.map(({ summary }) => summary)).toEqual([
    "marked the task GSTR-9 of Silk House as Not Applicable",
    "marked the task GSTR-9 of Silk House as Filed",
    "added the task GSTR-9 to Silk House",
  ]);
});
