import { createNextInvoice } from "@server/business/recurringInvoices";
import { recurringInvoices } from "@server/jobs/recurringInvoices";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer({ accessTokenSeconds: 365 * 24 * 3600 });
const { client, user, email, ...owner } = await server.openFirm("Rao & Co.", "asha@rao.example");
let { call } = owner;
const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Co." });
const { id: clientId } = await client("Silk House");
const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });

/** Signs in again, because the session expires. */
async function moveClockTo(day: string): Promise<void> {
  server.advanceClock((Date.parse(`${day}T04:00:00Z`) - Date.parse(server.context.clock.now())) / 1000);
  call = server.callAs((await server.signIn(email)).accessToken);
}
const getNextRunDate = async (id: string) =>
  (await call("recurringInvoiceTemplates.get", { id })).nextRunDate;
const listInvoices = async () =>
  (await call("invoices.list", {})).items.map(
    ({ issueDate, dueDate, status }) => `${issueDate} ${dueDate} ${status}`,
  );

test("a template creates a draft for each period, including missed ones, on the chosen day of the month", async () => {
  const template = {
    billingOrgId,
    clientId,
    frequency: "monthly",
    nextRunDate: "2027-01-31",
    lineItemsTemplate: [{ description: "Bookkeeping", price: 9000 }],
  } as const;
  const create = (nextRunDate: string) =>
    call("recurringInvoiceTemplates.create", {
      ...template,
      nextRunDate,
      lineItemsTemplate: [...template.lineItemsTemplate],
    });
  await expect(create("2027-01-04")).rejects.toThrow("This day is in the past");
  const { id } = await create("2027-01-31");
  await call("recurringInvoiceTemplates.generateNow", { templateId: id });
  expect(await getNextRunDate(id)).toBe("2027-02-28");
  await moveClockTo("2027-04-01");
  await recurringInvoices.run(server.context, firm);
  await recurringInvoices.run(server.context, firm);
  expect(await listInvoices()).toEqual([
    "2027-03-31 2027-04-15 draft",
    "2027-02-28 2027-03-15 draft",
    "2027-01-05 2027-01-20 draft",
  ]);
  expect(await getNextRunDate(id)).toBe("2027-04-30");

  // No invoices are created for months in which the template was off.
  await call("recurringInvoiceTemplates.update", { id, active: false });
  await moveClockTo("2027-07-10");
  await recurringInvoices.run(server.context, firm);
  await call("recurringInvoiceTemplates.update", { id, active: true });
  expect(await getNextRunDate(id)).toBe("2027-07-31");
  expect(await listInvoices()).toHaveLength(3);

  // Nor for months in which the firm had switched off the module for invoices.
  const switchModule = (isOn: boolean) =>
    call("settings.set", { scope: "tenant", key: "modules.enabled", value: { invoices: isOn } });
  await switchModule(false);
  await moveClockTo("2027-09-10");
  await recurringInvoices.run(server.context, firm);
  await switchModule(true);
  await recurringInvoices.run(server.context, firm);
  expect(await getNextRunDate(id)).toBe("2027-09-30");
  expect(await listInvoices()).toHaveLength(3);

  // Nor for months in which the client was inactive, even if the template is saved on the day of an invoice.
  await call("clients.update", { id: clientId, status: "Inactive" });
  await moveClockTo("2027-09-30");
  await call("recurringInvoiceTemplates.update", { id, note: "Thank you" });
  await moveClockTo("2027-11-10");
  await recurringInvoices.run(server.context, firm);
  await call("clients.update", { id: clientId, status: "Active" });
  await recurringInvoices.run(server.context, firm);
  expect(await getNextRunDate(id)).toBe("2027-11-30");
  expect(await listInvoices()).toHaveLength(3);

  // An invoice that is due today is created immediately, and not by the next nightly job.
  await call("recurringInvoiceTemplates.update", { id, nextRunDate: "2027-11-10" });
  expect(await getNextRunDate(id)).toBe("2027-12-10");
  expect(await create("2027-11-10")).toMatchObject({ nextRunDate: "2027-12-10" });
  expect((await listInvoices()).slice(0, 2)).toEqual(Array(2).fill("2027-11-10 2027-11-25 draft"));
  expect(await listInvoices()).toHaveLength(5);

  const createBankAccount = (bankName: string) =>
    call("bankAccounts.create", {
      billingOrgId,
      bankName,
      accountName: "Rao",
      accountNumber: "1",
      ifsc: "A1",
    });
  const [closed, kept] = [await createBankAccount("Closed"), await createBankAccount("Kept")];
  await call("recurringInvoiceTemplates.update", { id, bankAccountId: closed.id });
  await call("bankAccounts.delete", { id: closed.id });
  expect(await call("recurringInvoiceTemplates.get", { id })).toMatchObject({ bankAccountId: kept.id });
  await call("clients.delete", { id: clientId });
  expect((await call("recurringInvoiceTemplates.list", {})).items).toEqual([]);
});

test("invoices that are created at the same moment are sorted by their numbers", async () => {
  const { user, call, client } = await server.openFirm("Gill & Co.", "vikram@gill.example");
  const billingOrg = await call("billingOrgs.create", { legalName: "Gill & Co." });
  const template = await call("recurringInvoiceTemplates.create", {
    billingOrgId: billingOrg.id,
    clientId: (await client("Cotton House")).id,
    frequency: "monthly",
    nextRunDate: "2027-12-10",
    lineItemsTemplate: [{ description: "Bookkeeping", price: 9000 }],
  });
  const moment = server.context.clock.now();
  const firmAtMoment = server.context.store.firm(user.tenantId!, { id: null, now: () => moment });
  for (let index = 0; index < 8; index++) {
    createNextInvoice(
      firmAtMoment,
      firmAtMoment.getOrThrow("recurringInvoiceTemplates", template.id),
      "2027-11-10",
    );
  }
  const numbers = (await call("invoices.list", {})).items.map(({ documentNumber }) => documentNumber);
  expect(numbers).toHaveLength(8);
  expect(numbers).toEqual([...numbers].sort().reverse());
});

test("two users who create an invoice at the same moment get one, and a single user who does it twice gets two", async () => {
  const bina = await server.hire(user, "Admin", "Bina Shah");
  const clientFields = {
    businessName: "Oak Mills",
    legalName: "Oak Mills",
    businessEntity: "Trust",
  } as const;
  const oak = await call("clients.create", clientFields);
  const { id: templateId } = await call("recurringInvoiceTemplates.create", {
    billingOrgId,
    clientId: oak.id,
    frequency: "yearly",
    nextRunDate: "2040-01-31",
    lineItemsTemplate: [{ description: "Audit", price: 100 }],
  });
  const createInvoiceNow = (from = call) => from("recurringInvoiceTemplates.generateNow", { templateId });
  const { documentNumber } = await createInvoiceNow(bina.call);
  await expect(createInvoiceNow()).rejects.toThrow(`Bina Shah has just generated ${documentNumber}`);
  await createInvoiceNow(bina.call);
  server.advanceClock(60);
  await createInvoiceNow();
  expect(await getNextRunDate(templateId)).toBe("2043-01-31");
});
