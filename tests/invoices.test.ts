import { handlers } from "@server/handlers";
import { Refusal } from "@server/store/refusal";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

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
const getInvoice = async () => (await call("invoices.list", { documentType: "invoice" })).items[0];

test("a new invoice gets the amounts of the selected service, and stays unsaved while another screen is open", async () => {
  await openInvoices();
  await page.getByText("No invoices yet").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Add").click();
  await page.getByRole("combobox", { name: "Billing Organization" }).click();
  await page.getByRole("option", { name: "Rao & Partners" }).click();
  await page.getByPlaceholder("Search client or business...").fill("silk");
  await page.keyboard.press("Enter");
  await button("Change").click();
  await page.keyboard.type("silk");
  await page.keyboard.press("Enter");
  const selectOption = async (field: string, choice: string) => {
    await page.getByRole("combobox", { name: field, exact: true }).press("Enter");
    await page.getByRole("option", { name: choice }).waitFor();
    await page.keyboard.type(choice);
    await page.keyboard.press("Enter");
  };
  // Selecting "None" clears the values that the service has filled in.
  await selectOption("Service", "GST Return");
  await selectOption("Service", "None");
  await expect.poll(() => line(1).getByLabel("Price").inputValue()).toBe("");
  await selectOption("Service", "GST Return");
  await selectOption("Bank Account", "None");
  await page.getByText("IFSC:").waitFor({ state: "detached" });
  await selectOption("Bank Account", "Deccan");
  await line(1).getByLabel("Quantity").fill("2");
  await page.getByLabel("Note").fill("Thank you");
  await page.getByRole("combobox", { name: "Bank Account" }).click();
  await page.getByRole("option", { name: "+ Add New Bank Account" }).click();
  await page.getByLabel("Bank name").fill("Canara");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await openInvoices();
  await button("Add").click();
  await expect.poll(() => page.getByLabel("Note").inputValue()).toBe("Thank you");
  expect(await page.getByLabel("Bank name").inputValue()).toBe("Canara");
  await expect
    .poll(() => page.locator("footer").innerText())
    .toMatch(/₹2,500.*₹450.*Total Payable\s*₹2,950/s);
  // The first click on "Save" has no effect, because the new bank account has unsaved text.
  await button("Save").click();
  await button("Cancel").first().click();
  await button("Save").click();
  await page.getByRole("row", { name: /^INV-26-27-0001.*Silk House.*₹2,950.*Draft/s }).waitFor();
  await expect.poll(() => button("₹2,950.00 All Invoice (1)").count()).toBe(1);
  expect(await getInvoice()).toMatchObject({ issueDate: "2026-08-10", bankAccountId: expect.any(String) });
});

test("editing an invoice can clear its note, keeps another user's new line, and asks about a price that both have changed", async () => {
  await page.getByRole("row", { name: /^INV-26-27-0001/ }).click();
  await button("More").click();
  await page.getByRole("menuitem", { name: "Edit Invoice" }).click();
  await line(1).getByLabel("Quantity").fill("3");
  await line(1).getByLabel("Price").fill("1300");
  await page.getByLabel("Note").fill("");
  const { id, lineItems, bankAccountId } = await getInvoice();
  // Selecting another billing organisation and then the original one keeps the invoice's bank account.
  await call("billingOrgs.create", { legalName: "Rao Advisory" });
  for (const name of ["Rao Advisory", "Rao & Partners"]) {
    await page.getByRole("combobox", { name: "Billing Organization" }).click();
    await page.getByRole("option", { name }).click();
  }
  const feeLine = { description: "Filing fee", price: 600 };
  const [serviceLine] = lineItems;
  await call("invoices.update", { id, lineItems: [{ ...serviceLine, price: 1400 }, feeLine] });
  await button("Save").click();
  const conflictMessage = page.getByRole("alert").getByText("A colleague has changed this to “1400”.");
  await conflictMessage.first().waitFor();
  expect(await line(1).getByLabel("Price").getAttribute("aria-invalid")).toBe("true");
  expect(await line(2).getByLabel("Description").inputValue()).toBe("Filing fee");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  expect((await getInvoice()).lineItems[0]).toMatchObject({ quantity: 2, price: 1400 });

  await button("Save").click();
  // Only the invoice's page has the button "More". The form shows the new total before it is saved.
  await button("More").waitFor();
  await page.getByText("₹5,202").first().waitFor();
  const saved = await getInvoice();
  expect(saved.lineItems).toMatchObject([{ id: serviceLine.id, quantity: 3, price: 1300 }, feeLine]);
  expect(saved.note).toBeFalsy();
  expect(saved.bankAccountId).toBe(bankAccountId);
});

test("a user who edits a draft is warned if the invoice has been issued since they opened it", async () => {
  const { id, documentNumber } = await getInvoice();
  await button("More").click();
  await page.getByRole("menuitem", { name: "Edit Invoice" }).click();
  await page.getByLabel("Note").fill("Thanks");
  await call("invoices.update", { id, status: "sent" });
  await button("Save").click();
  await page
    .getByText(`${documentNumber} isn't a draft any more, because it was sent or paid.`)
    .first()
    .waitFor();
  expect((await getInvoice()).note).toBeFalsy();
  await button("Save").click();
  await button("More").waitFor();
  expect((await getInvoice()).note).toBe("Thanks");
});

test("a payment that another user has just recorded can't be recorded again", async () => {
  const { id, clientId, documentNumber, balance } = await getInvoice();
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
  await page.getByText("Nothing is due for this invoice any more.").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Save Payment").click();
  await page.getByText(`Only ₹0 is due for ${documentNumber}.`).first().waitFor();
  expect((await call("payments.list", {})).items).toHaveLength(1);
  await button("Cancel").click();

  // Invoices and receipts still show the name of a deleted client.
  await call("clients.delete", { id: clientId });
  await openInvoices();
  await page.getByRole("row", { name: /Silk House.*Paid/s }).waitFor();
  await page.getByRole("tab", { name: "Receipts" }).click();
  await page.getByRole("row", { name: /Silk House/ }).waitFor();
});

test("lists that couldn't be loaded aren't shown as empty, and a new invoice isn't saved without its bank account", async () => {
  await client("Jute House", { state: "Maharashtra" });
  // These changes clear the server's cached replies, so that it calls the handlers below.
  await call("bankAccounts.create", { ...account, bankName: "Konkan Bank" });
  const { "invoices.list": invoices, "bankAccounts.list": accounts } = handlers;
  const run = () => {
    throw new Refusal("server_error", "The disk is full.");
  };
  handlers["invoices.list"] = handlers["bankAccounts.list"] = { right: "anyStaff", run };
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
  // The error message of the first attempt has disappeared.
  expect(await page.getByText("Could not save invoice").count()).toBe(0);
  expect(await getInvoice()).toMatchObject({ clientName: "Jute House", bankAccountId: expect.any(String) });
});
