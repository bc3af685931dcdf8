import { handlers } from "@server/handlers";
import { LOG_MODULES, logEntityTypeOf, logModuleOf, writeLogEntry } from "@server/store/log";
import type { TableName } from "@server/store/tables";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const chetan = await server.hire(asha.user, "Employee", "Chetan Das");

test("users see their own log entries, and others only in modules that they may view", async () => {
  const leaveId = "16fd2706-8baf-433b-82eb-8c7fada847da";
  const writeEntry = ({ user }: typeof bina, now: string, action: string, summary: string) =>
    writeLogEntry(
      server.context.store,
      user.tenantId!,
      { id: user.id, now: () => now },
      { action, entityId: leaveId, summary },
    );
  writeEntry(bina, "2027-01-03T18:29:59.000Z", "leave.created", "asked for leave");
  writeEntry(chetan, "2027-01-03T18:30:00.000Z", "leave.created", "asked for a free day");
  writeEntry(asha, "2027-01-04T10:00:00.000Z", "client.created", "added the client 100%_Pure");
  writeEntry(asha, "2027-01-05T10:00:00.000Z", "setting.updated", "changed the office hours");

  const listSummaries = async ({ call }: typeof bina, query = {}) =>
    (await call("auditLog.listActivity", query)).items.map(({ summary }) => summary);
  const [hoursEntry, clientEntry, freeDayEntry, leaveEntry] = [
    "changed the office hours",
    "added the client 100%_Pure",
    "asked for a free day",
    "asked for leave",
  ];
  expect(await listSummaries(bina)).toEqual([clientEntry, leaveEntry]);
  expect(await listSummaries(asha)).toEqual([hoursEntry, clientEntry, freeDayEntry, leaveEntry]);
  expect(await listSummaries(asha, { module: "Settings" })).toEqual([hoursEntry]);
  expect(await listSummaries(asha, { userId: chetan.user.id })).toEqual([freeDayEntry]);
  const binaLeaveFilter = {
    module: "Attendance & Leave",
    userId: bina.user.id,
    from: "2027-01-03",
    to: "2027-01-03",
  };
  expect(await listSummaries(asha, binaLeaveFilter)).toEqual([leaveEntry]);
  expect(await listSummaries(asha, { ...binaLeaveFilter, entityType: "leave", entityId: leaveId })).toEqual([
    leaveEntry,
  ]);
  expect(await listSummaries(asha, { q: "%_p" })).toEqual([clientEntry]);
  expect(await listSummaries(asha, { q: "bina" })).toEqual([leaveEntry]);
  // Days begin at midnight in India.
  expect(await listSummaries(asha, { from: "2027-01-04", to: "2027-01-04" })).toEqual([
    clientEntry,
    freeDayEntry,
  ]);
  await expect(listSummaries(asha, { from: "2027-13-45" })).rejects.toThrow("isn't a valid date");

  const first = await asha.call("auditLog.listActivity", { limit: 3 });
  expect(first).toMatchObject({
    hasMore: true,
    items: [{ actorName: "Asha Rao", module: "Settings" }, {}, {}],
  });
  expect(await listSummaries(asha, { limit: 3, cursor: first.cursor })).toEqual([leaveEntry]);

  const historyQuery = { entityType: "leave", entityId: leaveId };
  expect((await bina.call("auditLog.list", historyQuery)).items).toHaveLength(2);
  const settingsQuery = { entityType: "setting", entityId: leaveId };
  await expect(bina.call("auditLog.list", settingsQuery)).rejects.toThrow("forbidden");
});

test("the search finds a few entries among tens of thousands, page by page", async () => {
  server.context.store
    .prepare(
      `INSERT INTO audit (id, firm, at, action, entityType, summary)
       WITH RECURSIVE lines(line) AS (SELECT 1 UNION ALL SELECT line + 1 FROM lines WHERE line < 25000)
       SELECT format('16fd2706-8baf-433b-82eb-%012d', line), ?, '2026-01-05', 'client.updated', 'client',
         iif(line % 9000 = 0, 'moved to Goa ', 'changed ') || line FROM lines`,
    )
    .run(asha.user.tenantId!);
  const findPage = (cursor?: string) => asha.call("auditLog.listActivity", { q: "goa", limit: 1, cursor });
  const first = await findPage();
  const second = await findPage(first.cursor!);
  const summaries = [first, second].map(({ items }) => items.map(({ summary }) => summary));
  expect(summaries).toEqual([["moved to Goa 18000"], ["moved to Goa 9000"]]);
  expect([first.hasMore, second.hasMore]).toEqual([true, false]);
});

test("a task's history includes its checklist, expenses and files, but a client's doesn't include invoices", async () => {
  const { id: clientId } = await asha.client("Silk House");
  const { id: taskId } = await asha.call("tasks.create", {
    clientId,
    name: "GSTR-9",
    startDate: "2027-01-05",
  });
  await asha.call("taskChecklistItems.create", { taskId, title: "Turnover" });
  await asha.call("taskExpenses.create", {
    taskId,
    particulars: "Courier",
    amount: 90,
    expenseDate: "2027-01-05",
    transactionType: "Non-Billable",
    paymentType: "UPI",
    incurredBy: "Firm",
  });
  const file = { fileName: "letter\u202efdp.exe", mimeType: "text/plain", base64Data: "aGVsbG8=" };
  await asha.call("taskAttachments.upload", { taskId, ...file });
  await asha.call("clientContacts.create", { clientId, firstName: "Meera" });
  const { id: billingOrgId } = await asha.call("billingOrgs.create", { legalName: "Rao & Co." });
  await asha.call("invoices.create", {
    documentType: "invoice",
    billingOrgId,
    clientId,
    issueDate: "2027-01-05",
    dueDate: "2027-01-20",
    lineItems: [{ description: "GSTR-9", price: 500 }],
  });
  const listHistory = async (entityType: string, entityId: string) =>
    (await asha.call("auditLog.list", { entityType, entityId })).items.map(({ summary }) => summary);
  expect(await listHistory("task", taskId)).toEqual([
    "added the file letterfdp.exe to GSTR-9",
    "added the expense Courier to GSTR-9",
    "added the checklist item Turnover to GSTR-9",
    "added the task GSTR-9 to Silk House",
  ]);
  expect(await listHistory("client", clientId)).toEqual([
    "added the contact Meera to Silk House",
    "added the client Silk House",
  ]);
});

test("users who may view a record can read its history, even without the right to view clients", async () => {
  const { id: clientId } = await asha.client("Jute House");
  const license = { clientId, licenseName: "FSSAI", expiryDate: "2028-01-01" };
  const { id: entityId } = await asha.call("licenses.create", license);
  const grants = [{ module: "license", action: "view", scope: "all" } as const];
  await asha.call("roles.create", { name: "Licences", grants });
  const dev = await server.hire(asha.user, "Licences", "Dev Rao");
  const listHistory = (entityType: string) => dev.call("auditLog.list", { entityType, entityId, limit: 9 });
  expect((await listHistory("license")).items).toHaveLength(1);
  await expect(listHistory("invoice")).rejects.toThrow("doesn't include seeing invoices");
});

test("the right to view a module also covers the history of its records", () => {
  const tables = Object.entries(handlers).flatMap(([id, { right }]) => {
    const [module, action] = right.split(":");
    if (action !== "delete" || module === "settings") return [];
    const table = id.replace(/\.\w+$/, "").replace(/\.(\w)/, (_, letter: string) => letter.toUpperCase());
    const logModule = logModuleOf(logEntityTypeOf(table as TableName));
    return [{ table, module, viewedWith: logModule && LOG_MODULES[logModule].viewedWith }];
  });
  expect(tables).not.toEqual([]);
  expect(tables.filter(({ module, viewedWith }) => viewedWith !== module)).toEqual([]);
});
