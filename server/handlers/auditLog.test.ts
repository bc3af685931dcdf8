import { handlers } from "@server/handlers";
import { LOG_MODULES, logEntityTypeOf, logModuleOf, writeLogEntry } from "@server/store/log";
import type { TableName } from "@server/store/tables";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const chetan = await server.hire(asha.user, "Employee", "Chetan Das");

test("the log is read by what one may view, and always one's own entries", async () => {
  const leave = "16fd2706-8baf-433b-82eb-8c7fada847da";
  const write = ({ user }: typeof bina, now: string, action: string, summary: string) =>
    writeLogEntry(
      server.context.store,
      user.tenantId!,
      { id: user.id, now: () => now },
      { action, entityId: leave, summary },
    );
  write(bina, "2027-01-03T18:29:59.000Z", "leave.created", "asked for leave");
  write(chetan, "2027-01-03T18:30:00.000Z", "leave.created", "asked for a free day");
  write(asha, "2027-01-04T10:00:00.000Z", "client.created", "added the client 100%_Pure");
  write(asha, "2027-01-05T10:00:00.000Z", "setting.updated", "changed the office hours");

  const summaries = async ({ call }: typeof bina, query = {}) =>
    (await call("auditLog.listActivity", query)).items.map(({ summary }) => summary);
  const [hours, client, free, away] = [
    "changed the office hours",
    "added the client 100%_Pure",
    "asked for a free day",
    "asked for leave",
  ];
  expect(await summaries(bina)).toEqual([client, away]);
  expect(await summaries(asha)).toEqual([hours, client, free, away]);
  expect(await summaries(asha, { module: "Settings" })).toEqual([hours]);
  expect(await summaries(asha, { userId: chetan.user.id })).toEqual([free]);
  const ofBina = { module: "Attendance & Leave", userId: bina.user.id, from: "2027-01-03", to: "2027-01-03" };
  expect(await summaries(asha, ofBina)).toEqual([away]);
  expect(await summaries(asha, { ...ofBina, entityType: "leave", entityId: leave })).toEqual([away]);
  expect(await summaries(asha, { q: "%_p" })).toEqual([client]);
  expect(await summaries(asha, { q: "bina" })).toEqual([away]);
  // Days begin at midnight in India.
  expect(await summaries(asha, { from: "2027-01-04", to: "2027-01-04" })).toEqual([client, free]);
  await expect(summaries(asha, { from: "2027-13-45" })).rejects.toThrow("no day of the calendar");

  const first = await asha.call("auditLog.listActivity", { limit: 3 });
  expect(first).toMatchObject({
    hasMore: true,
    items: [{ actorName: "Asha Rao", module: "Settings" }, {}, {}],
  });
  expect(await summaries(asha, { limit: 3, cursor: first.cursor })).toEqual([away]);

  const history = { entityType: "leave", entityId: leave };
  expect((await bina.call("auditLog.list", history)).items).toHaveLength(2);
  const settings = { entityType: "setting", entityId: leave };
  await expect(bina.call("auditLog.list", settings)).rejects.toThrow("forbidden");
});

test("a few entries are found among tens of thousands, page by page", async () => {
  server.context.store
    .prepare(
      `INSERT INTO audit (id, firm, at, action, entityType, summary)
       WITH RECURSIVE lines(line) AS (SELECT 1 UNION ALL SELECT line + 1 FROM lines WHERE line < 25000)
       SELECT format('16fd2706-8baf-433b-82eb-%012d', line), ?, '2026-01-05', 'client.updated', 'client',
         iif(line % 9000 = 0, 'moved to Goa ', 'changed ') || line FROM lines`,
    )
    .run(asha.user.tenantId!);
  const find = (cursor?: string) => asha.call("auditLog.listActivity", { q: "goa", limit: 1, cursor });
  const first = await find();
  const second = await find(first.cursor!);
  const summaries = [first, second].map(({ items }) => items.map(({ summary }) => summary));
  expect(summaries).toEqual([["moved to Goa 18000"], ["moved to Goa 9000"]]);
  expect([first.hasMore, second.hasMore]).toEqual([true, false]);
});

test("a task's history holds that of its checklist, expenses and files, a client's not that of his invoices", async () => {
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
  const historyOf = async (entityType: string, entityId: string) =>
    (await asha.call("auditLog.list", { entityType, entityId })).items.map(({ summary }) => summary);
  expect(await historyOf("task", taskId)).toEqual([
    "added the file letterfdp.exe to GSTR-9",
    "added the expense Courier to GSTR-9",
    "added the checklist item Turnover to GSTR-9",
    "added the task GSTR-9 to Silk House",
  ]);
  expect(await historyOf("client", clientId)).toEqual([
    "added the contact Meera to Silk House",
    "added the client Silk House",
  ]);
});

test("whoever has the right to a record reads its history, also without that to clients", async () => {
  const { id: clientId } = await asha.client("Jute House");
  const license = { clientId, licenseName: "FSSAI", expiryDate: "2028-01-01" };
  const { id: entityId } = await asha.call("licenses.create", license);
  const grants = [{ module: "license", action: "view", scope: "all" } as const];
  await asha.call("roles.create", { name: "Licences", grants });
  const dev = await server.hire(asha.user, "Licences", "Dev Rao");
  const history = (entityType: string) => dev.call("auditLog.list", { entityType, entityId, limit: 9 });
  expect((await history("license")).items).toHaveLength(1);
  await expect(history("invoice")).rejects.toThrow("doesn't include seeing invoices");
});

test("whoever is given a module's rights reads the history of its records", () => {
  const parts = Object.entries(handlers).flatMap(([id, { right }]) => {
    const [module, action] = right.split(":");
    if (action !== "delete" || module === "settings") return [];
    const table = id.replace(/\.\w+$/, "").replace(/\.(\w)/, (_, letter: string) => letter.toUpperCase());
    const part = logModuleOf(logEntityTypeOf(table as TableName));
    return [{ table, module, readWith: part && LOG_MODULES[part].viewedWith }];
  });
  expect(parts).not.toEqual([]);
  expect(parts.filter(({ module, readWith }) => readWith !== module)).toEqual([]);
});
