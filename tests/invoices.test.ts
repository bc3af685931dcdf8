import { handlers } from "@server/handlers";
import { Refusal } from "@server/store/refusal";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

const server = await startTestServer();
const { call, client, email } = await server.openFirm("Rao & Partners", "asha@raopartners.example");
await client("Silk House", { state: "Maharashtra" });
const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Partners" });
const account = { billingOrgId, accountName: "Rao", accountNumber: "5020", ifsc: "DCUB0000417" };
await call("bankAccounts.create", { ...account, bankName: "Deccan Union Bank" });
await call("services.create", {
  name: "GST Return",
  category: "GST",
  frequency: "-",
  fee: 1250,
  sacCode: "998231",
  taxRatePercent: 18,
});
const { page } = await startSignedIn(server, email);
await page.clock.setFixedTime("2026-08-10T04:30:00Z");

const button = (name: string) => page.getByRole("button", { name, exact: true });
const line = (number: number) => page.getByRole("group", { name: `Line ${number}`, exact: true });
const openInvoices = () =>
  page.getByRole("navigation", { name: "Workspace" }).getByText("Invoices", { exact: true }).click();
const theInvoice = async () => (await call("invoices.list", { documentType: "invoice" })).items[0];

test("an invoice is written with the amounts of its service, and outlives a look elsewhere", async () => {
  await openInvoices();
  await page.getByText("No invoices yet").waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await button("Add").click();
  await page.getByRole("combobox", { name: "Billing Organization" }).click();
  await page.getByRole("option", { name: "Rao & Partners" }).click();
  await page.getByPlaceholder("Search client or business...").fill("silk");
  await page.keyboard.press("Enter");
  await button("Change").click();
  await page.keyboard.type("silk");
  await page.keyboard.press("Enter");
  const choose = async (field: string, choice: string) => {
    await page.getByRole("combobox", { name: field, exact: true }).press("Enter");
    await page.getByRole("option", { name: choice }).waitFor();
    await page.keyboard.type(choice);
    await page.keyboard.press("Enter");
  };
  // What was chosen by mistake is taken back, with all that it had filled in.
  await choose("Service", "GST Return");
  await choose("Service", "None");
  await expect.poll(() => line(1).getByLabel("Price").inputValue()).toBe("");
  await choose("Service", "GST Return");
  await choose("Bank Account", "None");
  await page.getByText("IFSC:").waitFor({ state: "detached" });
  await choose("Bank Account", "Deccan");
  await line(1).getByLabel("Quantity").fill("2");
  await page.getByLabel("Note").fill("Thank you");
  await page.getByRole("combobox", { name: "Bank Account" }).click();
  await page.getByRole("option", { name: "+ Add New Bank Account" }).click();
  await page.getByLabel("Bank name").fill("Canara");
  expect(await findBarriers(page)).toEqual([]);
  await openInvoices();
  await button("Add").click();
  await expect.poll(() => page.getByLabel("Note").inputValue()).toBe("Thank you");
  expect(await page.getByLabel("Bank name").inputValue()).toBe("Canara");
  await expect
    .poll(() => page.locator("footer").innerText())
    .toMatch(/₹2,500.*₹450.*Total Payable\s*₹2,950/s);
  // The account would be lost with the form.
  await button("Save").click();
  await button("Cancel").first().click();
  await button("Save").click();
  await page.getByRole("row", { name: /^INV-26-27-0001.*Silk House.*₹2,950.*Draft/s }).waitFor();
  await expect.poll(() => button("₹2,950.00 All Invoice (1)").count()).toBe(1);
  expect(await theInvoice()).toMatchObject({ issueDate: "2026-08-10", bankAccountId: expect.any(String) });
});

test("an edit empties the note, keeps a line that a colleague has added, and asks about a price that both have changed", async () => {
  await page.getByRole("row", { name: /^INV-26-27-0001/ }).click();
  await button("More").click();
  await page.getByRole("menuitem", { name: "Edit Invoice" }).click();
  await line(1).getByLabel("Quantity").fill("3");
  await line(1).getByLabel("Price").fill("1300");
  await page.getByLabel("Note").fill("");
  const { id, lineItems, bankAccountId } = await theInvoice();
  // Another organisation, chosen by mistake, doesn't cost the invoice its account.
  await call("billingOrgs.create", { legalName: "Rao Advisory" });
  for (const name of ["Rao Advisory", "Rao & Partners"]) {
    await page.getByRole("combobox", { name: "Billing Organization" }).click();
    await page.getByRole("option", { name }).click();
  }
  const fee = { description: "Filing fee", price: 600 };
  const [work] = lineItems;
  await call("invoices.update", { id, lineItems: [{ ...work, price: 1400 }, fee] });
  await button("Save").click();
  const theirs = page.getByRole("alert").getByText("A colleague has saved “1400” here meanwhile.");
  await theirs.first().waitFor();
  expect(await line(1).getByLabel("Price").getAttribute("aria-invalid")).toBe("true");
  expect(await line(2).getByLabel("Description").inputValue()).toBe("Filing fee");
  expect(await findBarriers(page)).toEqual([]);
  expect((await theInvoice()).lineItems[0]).toMatchObject({ quantity: 2, price: 1400 });

  await button("Save").click();
  // The invoice's own page again: the editor shows the new sum before it is saved.
  await button("More").waitFor();
  await page.getByText("₹5,202").first().waitFor();
  const saved = await theInvoice();
  expect(saved.lineItems).toMatchObject([{ id: work.id, quantity: 3, price: 1300 }, fee]);
  expect(saved.note).toBeFalsy();
  expect(saved.bankAccountId).toBe(bankAccountId);
});

test("whoever corrects a draft is told when the client has it meanwhile", async () => {
  const { id, documentNumber } = await theInvoice();
  await button("More").click();
  await page.getByRole("menuitem", { name: "Edit Invoice" }).click();
  await page.getByLabel("Note").fill("Thanks");
  await call("invoices.update", { id, status: "sent" });
  await button("Save").click();
  await page.getByText(`${documentNumber} is no draft any more: the client has it`).first().waitFor();
  expect((await theInvoice()).note).toBeFalsy();
  await button("Save").click();
  await button("More").waitFor();
  expect((await theInvoice()).note).toBe("Thanks");
});

test("what a colleague has received meanwhile isn't received again as an advance", async () => {
  const { id, clientId, documentNumber, balance } = await theInvoice();
  await button("Record Payment").click();
  const amount = page.getByRole("textbox", { name: "Amount", exact: true });
  await amount.fill(String(balance));
  await page.getByLabel(`Amount for ${documentNumber}`).fill(String(balance));
  const payment = {
    billingOrgId,
    clientId,
    amount: balance,
    method: "UPI",
    paymentDate: "2026-08-10",
  } as const;
  await call("payments.record", { ...payment, allocations: [{ invoiceId: id, amountApplied: balance }] });
  await page.getByText("Paid or withdrawn meanwhile").waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await button("Save Payment").click();
  await page.getByText(`Only ₹0 is due for ${documentNumber}.`).first().waitFor();
  expect((await call("payments.list", {})).items).toHaveLength(1);
  await button("Cancel").click();

  // The books go on saying who it was.
  await call("clients.delete", { id: clientId });
  await openInvoices();
  await page.getByRole("row", { name: /Silk House.*Paid/s }).waitFor();
  await page.getByRole("tab", { name: "Receipts" }).click();
  await page.getByRole("row", { name: /Silk House/ }).waitFor();
});

test("what couldn't be loaded isn't counted as nothing, and doesn't leave a new invoice without its bank account", async () => {
  await client("Jute House", { state: "Maharashtra" });
  // What the server answered before, it would answer again.
  await call("bankAccounts.create", { ...account, bankName: "Konkan Bank" });
  const { "invoices.list": invoices, "bankAccounts.list": accounts } = handlers;
  const run = () => {
    throw new Refusal("server_error", "The disk is full.");
  };
  handlers["invoices.list"] = handlers["bankAccounts.list"] = { right: "member", run };
  await page.reload();
  await page.getByRole("tab", { name: "Invoice", exact: true }).click();
  await page.getByText("Couldn't load invoices").waitFor();
  await button("— All Invoice").waitFor();
  expect(await page.getByText("out of 0 items").isVisible()).toBe(false);
  await page.getByRole("tab", { name: "Receipts" }).click();
  const receipt = await page.getByRole("row", { name: /Silk House/ }).innerText();
  expect(receipt).not.toContain("Advance");
  await page.getByRole("tab", { name: "Invoice", exact: true }).click();

  await button("Add").click();
  await page.getByRole("combobox", { name: "Billing Organization" }).click();
  await page.getByRole("option", { name: "Rao & Partners" }).click();
  await page.getByPlaceholder("Search client or business...").fill("jute");
  await page.keyboard.press("Enter");
  await line(1).getByLabel("Service").click();
  await page.getByRole("option", { name: "GST Return" }).click();
  await page.getByText("Couldn't load bank accounts").waitFor();
  await button("Save").click();
  await page.getByText("Could not save invoice").waitFor();
  Object.assign(handlers, { "invoices.list": invoices, "bankAccounts.list": accounts });
  await button("Save").click();
  await page.getByRole("row", { name: /Jute House/ }).waitFor();
  // Nor is the saved one told as failed.
  expect(await page.getByText("Could not save invoice").count()).toBe(0);
  expect(await theInvoice()).toMatchObject({ clientName: "Jute House", bankAccountId: expect.any(String) });
});
