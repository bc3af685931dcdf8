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

/** Nobody stays signed in for months. */
async function goTo(day: string): Promise<void> {
  server.advanceClock((Date.parse(`${day}T04:00:00Z`) - Date.parse(server.context.clock.now())) / 1000);
  call = server.callAs((await server.signIn(email)).accessToken);
}
const nextRun = async (id: string) => (await call("recurringInvoiceTemplates.get", { id })).nextRunDate;
const issued = async () =>
  (await call("invoices.list", {})).items.map(
    ({ issueDate, dueDate, status }) => `${issueDate} ${dueDate} ${status}`,
  );

test("a template issues a draft for each period, missed ones too, on the day that was typed", async () => {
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
  await expect(create("2027-01-04")).rejects.toThrow("This day is over");
  const { id } = await create("2027-01-31");
  await call("recurringInvoiceTemplates.generateNow", { templateId: id });
  expect(await nextRun(id)).toBe("2027-02-28");
  await goTo("2027-04-01");
  await recurringInvoices.run(server.context, firm);
  await recurringInvoices.run(server.context, firm);
  expect(await issued()).toEqual([
    "2027-03-31 2027-04-15 draft",
    "2027-02-28 2027-03-15 draft",
    "2027-01-05 2027-01-20 draft",
  ]);
  expect(await nextRun(id)).toBe("2027-04-30");

  // Nobody is billed for the months in which it was off.
  await call("recurringInvoiceTemplates.update", { id, active: false });
  await goTo("2027-07-10");
  await recurringInvoices.run(server.context, firm);
  await call("recurringInvoiceTemplates.update", { id, active: true });
  expect(await nextRun(id)).toBe("2027-07-31");
  expect(await issued()).toHaveLength(3);

  // Nor for those in which the firm had no invoices at all.
  const switchModule = (isOn: boolean) =>
    call("settings.set", { scope: "tenant", key: "modules.enabled", value: { invoices: isOn } });
  await switchModule(false);
  await goTo("2027-09-10");
  await recurringInvoices.run(server.context, firm);
  await switchModule(true);
  await recurringInvoices.run(server.context, firm);
  expect(await nextRun(id)).toBe("2027-09-30");
  expect(await issued()).toHaveLength(3);

  // Nor while the client was inactive, also for what falls due on the day that his invoice is looked at.
  await call("clients.update", { id: clientId, status: "Inactive" });
  await goTo("2027-09-30");
  await call("recurringInvoiceTemplates.update", { id, note: "Thank you" });
  await goTo("2027-11-10");
  await recurringInvoices.run(server.context, firm);
  await call("clients.update", { id: clientId, status: "Active" });
  await recurringInvoices.run(server.context, firm);
  expect(await nextRun(id)).toBe("2027-11-30");
  expect(await issued()).toHaveLength(3);

  // What is due today doesn't wait for the night.
  await call("recurringInvoiceTemplates.update", { id, nextRunDate: "2027-11-10" });
  expect(await nextRun(id)).toBe("2027-12-10");
  expect(await create("2027-11-10")).toMatchObject({ nextRunDate: "2027-12-10" });
  expect((await issued()).slice(0, 2)).toEqual(Array(2).fill("2027-11-10 2027-11-25 draft"));
  expect(await issued()).toHaveLength(5);

  const open = (bankName: string) =>
    call("bankAccounts.create", {
      billingOrgId,
      bankName,
      accountName: "Rao",
      accountNumber: "1",
      ifsc: "A1",
    });
  const [closed, kept] = [await open("Closed"), await open("Kept")];
  await call("recurringInvoiceTemplates.update", { id, bankAccountId: closed.id });
  await call("bankAccounts.delete", { id: closed.id });
  expect(await call("recurringInvoiceTemplates.get", { id })).toMatchObject({ bankAccountId: kept.id });
  await call("clients.delete", { id: clientId });
  expect((await call("recurringInvoiceTemplates.list", {})).items).toEqual([]);
});

test("documents issued in the same moment stand in the order of their numbers", async () => {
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
  const atOnce = server.context.store.firm(user.tenantId!, { id: null, now: () => moment });
  for (let issued = 0; issued < 8; issued++) {
    createNextInvoice(atOnce, atOnce.getOrThrow("recurringInvoiceTemplates", template.id), "2027-11-10");
  }
  const numbers = (await call("invoices.list", {})).items.map(({ documentNumber }) => documentNumber);
  expect(numbers).toHaveLength(8);
  expect(numbers).toEqual([...numbers].sort().reverse());
});

test("two people who press at the same moment mean one invoice, one who presses twice means two", async () => {
  const bina = await server.hire(user, "Admin", "Bina Shah");
  const names = { businessName: "Oak Mills", legalName: "Oak Mills", businessEntity: "Trust" } as const;
  const oak = await call("clients.create", names);
  const { id: templateId } = await call("recurringInvoiceTemplates.create", {
    billingOrgId,
    clientId: oak.id,
    frequency: "yearly",
    nextRunDate: "2040-01-31",
    lineItemsTemplate: [{ description: "Audit", price: 100 }],
  });
  const press = (from = call) => from("recurringInvoiceTemplates.generateNow", { templateId });
  const { documentNumber } = await press(bina.call);
  await expect(press()).rejects.toThrow(`Bina Shah has just issued ${documentNumber}`);
  await press(bina.call);
  server.advanceClock(60);
  await press();
  expect(await nextRun(templateId)).toBe("2043-01-31");
});
