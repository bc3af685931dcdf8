import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";

const server = await startTestServer({ accessTokenSeconds: 400 * 24 * 3600 });
// Moves the clock to 10 August 2026, 10:00 in India.
server.advanceClock((Date.parse("2026-08-10T04:30:00Z") - Date.parse(server.context.clock.now())) / 1000);

let firms = 0;
async function openFirm() {
  const firm = await server.openFirm("Rao & Co.", `asha${++firms}@rao.example`);
  const { call, user } = firm;
  return {
    ...firm,
    hire: (role: string, name: string, reportingTo?: string) => server.hire(user, role, name, reportingTo),
    createService: (name: string, fields: Partial<Input<"services.create">> = {}) =>
      call("services.create", { name, category: "GST", frequency: "Monthly", ...fields }),
    createTask: (clientId: string, name: string, fields: Partial<Input<"tasks.create">> = {}) =>
      call("tasks.create", { clientId, name, startDate: "2026-08-10", ...fields }),
    enrollClient: (clientId: string, serviceId: string, fields = {}) =>
      call("clientServiceEnrollments.toggle", { clientId, serviceId, enabled: true, ...fields }),
  };
}

test("a task contains the names of its client and members, and keeps members who have left the firm", async () => {
  const { call, user, client, createTask, hire } = await openFirm();
  const [bina, chetan] = [await hire("Employee", "Bina Shah"), await hire("Employee", "Chetan Das")];
  const { id: clientId } = await client("Silk House");
  const memberIds = [chetan.user.id, bina.user.id];
  const created = await createTask(clientId, "Reply to notice", {
    assigneeId: bina.user.id,
    assigneeIds: memberIds,
  });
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
  const updateAssignees = (ids: string[]) =>
    call("tasks.updateAssignment", { id: created.id, assigneeIds: ids });
  expect((await updateAssignees([...memberIds, user.id])).assigneeNames).toEqual([
    "Chetan Das",
    "Bina Shah",
    "Asha Rao",
  ]);
  expect(await updateAssignees([])).toMatchObject({ assigneeIds: [], assigneeNames: [] });
  expect(await call("tasks.get", { id: created.id })).not.toHaveProperty("assigneeId");
  await expect(updateAssignees([bina.user.id])).rejects.toThrow("Bina Shah has left the firm");
  // Without a target date, the end date is used, because screens, digests and agents need a target date.
  expect(await createTask(clientId, "Audit", { endDate: "2026-08-28" })).toMatchObject({
    targetDate: "2026-08-28",
  });
  await expect(createTask(clientId, "Tomorrow", { targetDate: "2026-02-30" })).rejects.toMatchObject({
    error: { fieldErrors: { targetDate: ["2026-02-30 isn't a valid date."] } },
  });
});

test("the list contains the same details as each single task, even after changes of clients, services or staff", async () => {
  const { call, user, client, createService, createTask, hire } = await openFirm();
  const { id: clientId } = await client("Silk House");
  const bina = await hire("Employee", "Bina Shah");
  const { id: serviceId } = await createService("GSTR-3B");
  const { id } = await createTask(clientId, "July", { serviceId, assigneeId: bina.user.id });
  await createTask((await client("Asha Traders")).id, "Reply to notice");
  const changes = [
    () => call("clients.update", { id: clientId, businessName: "Silk Mill" }),
    () => call("services.update", { id: serviceId, name: "GSTR-1" }),
    () => call("team.update", { id: bina.user.id, displayName: "Bina Rao" }),
    () => call("tasks.updateStatus", { id, status: "In Progress" }),
    () => call("tasks.updateAssignment", { id, reviewerIds: [user.id] }),
  ];
  const listTasks = async () => (await call("tasks.list", {})).items;
  let previous = await listTasks();
  for (const change of changes) {
    await change();
    const after = await listTasks();
    expect(after).not.toEqual(previous);
    expect(after).toEqual(await Promise.all(after.map((each) => call("tasks.get", { id: each.id }))));
    previous = after;
  }
});

test("a period has one task, whose days and members come from the service and the client", async () => {
  const { call, user, client, createService, hire, enrollClient } = await openFirm();
  const { id: clientId } = await client("Silk House");
  const [bina, chetan] = [await hire("Employee", "Bina Shah"), await hire("Employee", "Chetan Das")];
  await call("clientAssignees.add", { clientId, userId: bina.user.id, role: "Assignee" });
  await call("clientAssignees.add", { clientId, userId: chetan.user.id, role: "Auditor" });
  const { id: serviceId } = await createService("GSTR-3B", { startDay: 1, targetDueDay: 18, endDay: 22 });
  await enrollClient(clientId, serviceId, { targetDueDay: 20 });
  const overrides = [{ periodKey: "2026-07", startDay: 3, endDay: 25 }];
  await call("services.saveSchedule", { serviceId, overrides });
  const generateTask = (periodKey: string, fields = {}) =>
    call("tasks.generateForPeriod", { clientId, serviceId, periodKey, startDate: "2026-08-01", ...fields });

  expect(await generateTask("2026-07", { extraReviewerIds: [user.id, chetan.user.id] })).toMatchObject({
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
  await expect(generateTask("2026-07")).rejects.toThrow("conflict");
  for (const key of ["2026-Q1", "2026", "soon", ""]) {
    await expect(generateTask(key), key).rejects.toThrow("validation_failed");
  }
  await call("services.delete", { id: serviceId });
  const [listedTask] = (await call("tasks.list", { clientId })).items;
  expect(listedTask).toMatchObject({ serviceName: "GSTR-3B", serviceCategory: "GST" });
  expect((await call("clientServiceEnrollments.list", { clientId })).items).toEqual([]);

  const { id: longId } = await createService("L".repeat(200), {
    frequency: "Yearly",
    dueTiming: "Within period",
  });
  const longNamedTask = await generateTask("2026", { serviceId: longId });
  expect(longNamedTask.name).toMatch(/^L+ - FY 2026-27$/);
  expect(longNamedTask.name).toHaveLength(200);
  expect(longNamedTask).not.toHaveProperty("targetDate");
});

test("new members of a task are notified, except for their own changes and for tasks of past periods", async () => {
  const { call, user, client, createService, createTask, hire } = await openFirm();
  const [bina, chetan] = [await hire("Manager", "Bina Shah"), await hire("Employee", "Chetan Das")];
  const { id: clientId } = await client("Silk House");
  const windows = await Promise.all(
    [bina, chetan].map(({ accessToken }) => server.connectWindow(accessToken)),
  );
  const listNotifications = () =>
    windows.map((window) => window.receivedEvents("notify").map(({ notification }) => notification.body));

  const memberFields = { assigneeIds: [bina.user.id], reviewerIds: [user.id] };
  const { id } = await createTask(clientId, "Reply to notice", memberFields);
  const { id: serviceId } = await createService("GSTR-3B");
  const period = { clientId, serviceId, assigneeIds: [bina.user.id, chetan.user.id] };
  await call("tasks.generateForPeriod", { ...period, periodKey: "2026-06", startDate: "2026-07-01" });
  await bina.call("tasks.updateAssignment", { id, assigneeIds: [bina.user.id, chetan.user.id] });
  await bina.call("tasks.updateAssignment", { id, reviewerIds: [bina.user.id, chetan.user.id] });
  await expect
    .poll(listNotifications)
    .toEqual([["Reply to notice for Silk House"], ["Reply to notice for Silk House"]]);
  const target = { kind: "task", taskId: id, title: "Reply to notice" };
  expect(windows[1].receivedEvents("notify")[0].notification).toMatchObject({
    kind: "task.assigned",
    target,
  });
  for (const window of windows) window.close();
});

test("staff members see their own tasks and those without members, or all with the firm's setting", async () => {
  const { call, client, createTask, hire } = await openFirm();
  const [bina, chetan] = [await hire("Employee", "Bina Shah"), await hire("Employee", "Chetan Das")];
  const { id: clientId } = await client("Silk House");
  const addTask = async (name: string, targetDate: string, fields = {}) =>
    (await createTask(clientId, name, { targetDate, ...fields })).id;
  const chetansTaskId = await addTask("Chetan's", "2026-08-14", { assigneeIds: [chetan.user.id] });
  await addTask("Reviewed", "2026-08-13", { assigneeIds: [chetan.user.id], reviewerIds: [bina.user.id] });
  await addTask("Nobody's", "2026-08-12");
  const listTaskNames = async (callAs: typeof call, fields = {}) =>
    (await callAs("tasks.list", fields)).items.map(({ name }) => name);
  // The other access settings have their default values, even if only one of them is stored.
  const setAccess = (value: object) =>
    call("settings.set", { key: "access_controls", scope: "tenant", value });
  await setAccess({ passwordMasking: true });
  expect(await listTaskNames(call)).toEqual(["Nobody's", "Reviewed", "Chetan's"]);
  expect(await listTaskNames(bina.call)).toEqual(["Nobody's", "Reviewed"]);
  expect(await listTaskNames(call, { assigneeId: chetan.user.id })).toEqual(["Reviewed", "Chetan's"]);
  await expect(bina.call("tasks.get", { id: chetansTaskId })).rejects.toThrow("not_found");

  // A task without members is visible only to users who can see its client.
  await setAccess({ clientAccessRestriction: "assigned" });
  expect(await listTaskNames(bina.call)).toEqual(["Reviewed"]);

  await setAccess({ taskAccessRestriction: "all" });
  expect(await listTaskNames(bina.call)).toHaveLength(3);
  const completeTask = (id: string) => bina.call("tasks.updateStatus", { id, status: "Completed" });
  await expect(completeTask(chetansTaskId)).rejects.toThrow("forbidden");

  // A former member can't change the task's checklist any more, not even their own items.
  const { id } = await chetan.call("taskChecklistItems.create", {
    taskId: chetansTaskId,
    title: "Reconcile",
  });
  const tickItem = (completed: boolean) => chetan.call("taskChecklistItems.update", { id, completed });
  await tickItem(true);
  await call("tasks.updateAssignment", { id: chetansTaskId, assigneeIds: [bina.user.id] });
  await expect(tickItem(false)).rejects.toThrow("forbidden");
});

test("a task without assignees is given to the client's assignees, and to its creator if they couldn't see it otherwise", async () => {
  const { call, client, hire } = await openFirm();
  const [bina, chetan] = [await hire("Employee", "Bina Shah"), await hire("Employee", "Chetan Das")];
  const { id: clientId } = await client("Silk House");
  await call("clientAssignees.add", { clientId, userId: chetan.user.id, role: "Assignee" });
  const addTask = async (callAs: typeof call, fields = {}) =>
    (await callAs("tasks.create", { clientId, name: "Audit", startDate: "2026-08-10", ...fields }))
      .assigneeIds;
  expect(await addTask(bina.call)).toEqual([chetan.user.id, bina.user.id]);
  expect((await bina.call("tasks.list", {})).items).toHaveLength(1);
  expect(await addTask(bina.call, { assigneeIds: [chetan.user.id] })).toEqual([chetan.user.id]);
  for (const { call: callAs } of [{ call }, chetan]) expect(await addTask(callAs)).toEqual([chetan.user.id]);
});

test("the completion time of a task stays if the task is billed or reassigned later", async () => {
  const { call, user, client, createTask } = await openFirm();
  const { id: clientId } = await client("Silk House");
  const { id } = await createTask(clientId, "GSTR-9");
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

test('the filing date is set and cleared with the status "Filed", and empty texts clear the stored ones', async () => {
  const { call, client, createTask } = await openFirm();
  const { id } = await createTask((await client("Silk House")).id, "GSTR-9");
  const updateBilling = (changes: object) => call("tasks.updateBilling", { id, ...changes });
  const filingFields = {
    filingStatus: "Filed",
    filingNo: "AA2707",
    udinNumber: "26012345",
    udinGeneratedOn: "2026-08-09",
  };
  await expect(updateBilling({ udinGeneratedOn: "2026-08-11" })).rejects.toThrow("in the future");
  expect(await updateBilling(filingFields)).toMatchObject({ ...filingFields, filedDate: "2026-08-10" });
  server.advanceClock(24 * 3600);
  expect(await updateBilling({ filingStatus: "Filed" })).toMatchObject({ filedDate: "2026-08-10" });
  const clearedTask = await updateBilling({
    filingStatus: "Not Applicable",
    udinNumber: "",
    udinGeneratedOn: "",
  });
  expect(Object.keys(clearedTask)).toEqual(
    expect.not.arrayContaining(["filedDate", "udinNumber", "udinGeneratedOn"]),
  );
  expect(clearedTask).toMatchObject({ filingNo: "AA2707" });
  const { items } = await call("auditLog.list", { entityType: "task", entityId: id });
  expect(items.map(({ summary }) => summary)).toEqual([
    "marked the task GSTR-9 of Silk House as Not Applicable",
    "marked the task GSTR-9 of Silk House as Filed",
    "added the task GSTR-9 to Silk House",
  ]);
});
