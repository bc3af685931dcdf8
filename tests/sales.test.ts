import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const client = await firm.client("Silk House", { state: "Maharashtra" });
await firm.call("services.create", {
  name: "GST Return",
  category: "GST",
  frequency: "Monthly",
  fee: 1250,
  sacCode: "998231",
  taxRatePercent: 18,
});
const { page, dataFolder } = await startSignedIn(server, firm.email);
await page.clock.setFixedTime(server.context.clock.now());

const button = (name: string) => page.getByRole("button", { name, exact: true });
const waitForText = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const selectOption = async (label: string, option: string) => {
  await page.getByRole("dialog").getByLabel(label).click();
  await page.getByRole("option", { name: option }).click();
};

test("a billing organisation can have several bank accounts with one primary account, and its GSTIN can be cleared", async () => {
  await page.getByRole("button", { name: "Account of" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await waitForText("No billing organizations yet.");
  await button("+ Add Organization").click();
  await page.getByLabel("Business Name").fill("Rao & Partners");
  await page.getByLabel("GSTIN").fill("27aavfr2217k1zx");
  await button("Save").dblclick();
  await button("Edit Rao & Partners").click();
  expect(await page.getByLabel("GSTIN").inputValue()).toBe("27AAVFR2217K1ZX");
  await page.getByLabel("GSTIN").fill("");

  for (const [bank, number] of [
    ["Canara Bank", "0431"],
    ["HDFC Bank", "5020"],
  ]) {
    await button("+ Add Account").click();
    await page.keyboard.type(bank);
    await page.getByPlaceholder("Account name").fill("Rao & Partners");
    await page.getByPlaceholder("Account number").fill(number);
    await page.getByPlaceholder("IFSC").fill("CNRB0000431");
    // A click outside the dialog doesn't close it, because it contains unsaved text.
    await page.mouse.click(5, 300);
    // The dialog can't be saved while the new account has unsaved text.
    await button("Save").click();
    await button("Save Account").dblclick();
    await waitForText(`${bank} — ${number}`);
  }
  const accounts = page.getByRole("dialog").getByRole("listitem");
  const primary = accounts.filter({ hasText: "Primary" });
  await expect.poll(() => accounts.count()).toBe(2);
  expect(await primary.innerText()).toContain("Canara Bank");
  await button("Set as primary: HDFC Bank").click();
  await expect.poll(() => primary.innerText()).toContain("HDFC Bank");
  // The clicked button has disappeared. The Tab key must continue from its place, not from the top of the dialog.
  await page.keyboard.press("Tab");
  await button("Remove HDFC Bank").and(page.locator(":focus")).waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await button("Save").click();
  await button("Edit Rao & Partners").click();
  expect(await page.getByLabel("GSTIN").inputValue()).toBe("");
  await button("Cancel").click();
});

test("a recurring template creates an invoice on its date or immediately, and its note can be cleared", async () => {
  await button("Invoices").first().click();
  await page.getByRole("tab", { name: "Recurring Invoice" }).click();
  await button("+ Add Template").click();
  await selectOption("Billing Organization", "Rao & Partners");
  await selectOption("Client", "Silk House");
  await selectOption("Service of line 1", "GST Return");
  await page.getByLabel("Next Run Date").fill("2027-01-31");
  await page.getByLabel("Note").fill("As agreed");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Save Template").click();
  const row = page.getByRole("row", { name: "Silk House" });
  await expect.poll(() => row.innerText()).toMatch(/Monthly\s+31 Jan 2027\s+Active/);
  await button("Generate Now").dblclick();
  await waitForText("Generated INV-26-27-0001");
  await expect.poll(() => row.innerText()).toContain("28 Feb 2027");
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await row.click();
  await page.getByLabel("Note").fill("");
  await page.getByLabel("Price of line 1").fill("1300");
  await page.getByLabel("Next Run Date").fill("2027-01-05");
  const getStoredTemplate = async () => (await firm.call("recurringInvoiceTemplates.list", {})).items[0];
  const { id, lineItemsTemplate } = await getStoredTemplate();
  const fee = { description: "Filing fee", price: 600 };
  await firm.call("recurringInvoiceTemplates.update", { id, lineItemsTemplate: [...lineItemsTemplate, fee] });
  await button("Save Template").click();
  await waitForText("Today's invoice was created as a draft. The next one will be created on 05 Feb 2027.");
  await expect.poll(getStoredTemplate).toMatchObject({
    nextRunDate: "2027-02-05",
    lineItemsTemplate: [{ price: 1300, hsnSac: "998231" }, fee],
  });
  expect((await getStoredTemplate()).note).toBeFalsy();
  await button("Delete template").click();
  await waitForText("No recurring invoice templates yet");
});

test("sales analytics and reports include new invoices and payments, and reports can be exported", async () => {
  const [{ id: billingOrgId }] = (await firm.call("billingOrgs.list", {})).items;
  const invoice = await firm.call("invoices.create", {
    documentType: "invoice",
    billingOrgId,
    clientId: client.id,
    issueDate: "2027-01-05",
    dueDate: "2027-01-20",
    lineItems: [{ description: "GST Return", quantity: 2, price: 1250, taxRatePercent: 18 }],
  });
  await firm.call("invoices.sendEmail", { id: invoice.id, to: ["accounts@silk.example"] });

  await page.getByRole("tab", { name: "Sales Analytics" }).click();
  const figureCard = (label: string) => page.getByText(label, { exact: true }).locator("..");
  await expect.poll(() => figureCard("Total Billed").innerText()).toContain("₹2,950");
  await waitForText("0% collection rate");
  const payment = {
    billingOrgId,
    clientId: client.id,
    amount: 1475,
    method: "UPI",
    paymentDate: "2027-01-05",
  } as const;
  await firm.call("payments.record", {
    ...payment,
    allocations: [{ invoiceId: invoice.id, amountApplied: 1475 }],
  });
  await waitForText("50% collection rate");
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await page.getByRole("button", { name: "GST Report" }).click();
  await expect
    .poll(() => page.getByRole("row", { name: "18%" }).innerText())
    .toMatch(/₹2,500\s+₹225\s+₹225\s+₹450\s+₹2,950/);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Export").click();
  await expect
    .poll(() => readFile(join(dataFolder, "downloads", "GST-Report.csv"), "utf8").catch(() => ""))
    .toBe("Tax Rate,Taxable Amount,SGST,CGST,Total Tax,Total Incl. Tax\n18%,2500,225,225,450,2950");

  await page.getByRole("button", { name: "Master Sales Report" }).click();
  await button("Previous period").click();
  await waitForText("No invoices match this range.");
  await button("Next period").click();
  await page.getByRole("row", { name: invoice.documentNumber }).click();
  await waitForText(invoice.documentNumber);
});
