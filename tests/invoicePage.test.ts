import { readFileSync } from "node:fs";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { call } = firm;
const { id: clientId } = await firm.client("Silk House", {
  state: "Maharashtra",
  email: "kiran@silk.example",
});
const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Partners" });
const gstReturnLine = {
  description: "GST Return",
  hsnSac: "998231",
  quantity: 2,
  price: 1250,
  taxRatePercent: 18,
};
const createInvoice = (documentType: "invoice" | "proforma") =>
  call("invoices.create", {
    documentType,
    billingOrgId,
    clientId,
    issueDate: "2027-01-05",
    dueDate: "2027-01-20",
    lineItems: [gstReturnLine],
  });
const proforma = await createInvoice("proforma");
const invoice = await createInvoice("invoice");
const taskDates = { startDate: "2027-01-04", targetDate: "2027-01-04" };
const service = await call("services.create", { name: "Reply to notice", category: "GST", frequency: "-" });
await call("tasks.create", { clientId, serviceId: service.id, name: "Reply to notice", ...taskDates });
// Tasks can still be billed after their service was deleted.
await call("services.delete", { id: service.id });
const { page, dataFolder } = await startSignedIn(server, firm.email);
await page.clock.setFixedTime(server.context.clock.now());

const button = (name: string) => page.getByRole("button", { name, exact: true });
const waitForText = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const invoiceSheet = page.getByRole("article");
const sidebar = page.getByRole("complementary", { name: "About this document" });
const waitForSheetText = (text: string) => expect.poll(() => invoiceSheet.innerText()).toContain(text);

test("a completed task can be added to a draft, which keeps a line that another user has just added", async () => {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Task", { exact: true }).click();
  await page.getByRole("tab", { name: "Task List" }).click();
  await page.getByRole("row", { name: "Reply to notice" }).click();
  await button("Complete").click();
  await button("Yes, create invoice").click();
  await button("Change").waitFor();
  await waitForText("Silk House");
  await page.getByRole("button", { name: "Back to Reply to notice" }).click();

  await page.getByRole("navigation", { name: "Sections" }).getByRole("button", { name: "Invoice" }).click();
  await button("Add").click();
  await page.getByRole("menuitem", { name: "Link Existing Invoice" }).click();
  await page.getByLabel("Draft Invoice").click();
  await page.getByRole("option", { name: proforma.documentNumber }).click();
  await page.getByLabel("Amount").fill("5000");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  const travelLine = { description: "Travel", quantity: 1, price: 100 };
  await call("invoices.update", { id: proforma.id, lineItems: [...proforma.lineItems, travelLine] });
  await button("Link").dblclick();
  await waitForText("Invoice linked");
  await expect.poll(() => page.getByText("₹5000.00").count()).toBe(3);
  const { lineItems } = await call("invoices.get", { id: proforma.id });
  expect(lineItems.map(({ description }) => description)).toEqual([
    "GST Return",
    "Travel",
    "Reply to notice",
  ]);
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a proforma can be converted to an invoice, which takes over its payments", async () => {
  await button(proforma.documentNumber).click();
  await button("Record Payment").click();
  await page.getByRole("textbox", { name: "Amount", exact: true }).fill("600");
  const allocationField = page.getByLabel(`Amount for ${proforma.documentNumber}`);
  await allocationField.fill("601");
  expect(await button("Save Payment").isDisabled()).toBe(true);
  await allocationField.fill("500");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Save Payment").dblclick();
  await waitForText("Payment recorded");
  await waitForText(
    "₹100 is an advance. When the next invoice is issued, the advance pays the invoices that are due first.",
  );
  await waitForSheetText("Partially Paid");
  await button("Mark as Invoice").dblclick();
  await waitForText("Converted to INV-26-27-0002");
  await waitForSheetText("(-) ₹500");
  await sidebar.getByRole("button", { name: "RCP-26-27-0001 ₹500" }).waitFor();
  const nextInvoice = await createInvoice("invoice");
  await call("invoices.update", { id: nextInvoice.id, status: "sent" });
  await sidebar.getByRole("button", { name: "RCP-26-27-0001 ₹600" }).waitFor();

  await button(`Back to ${proforma.documentNumber}`).click();
  await button("View INV-26-27-0002").waitFor();
  // A click at the same place as the last one would be ignored as part of a double click.
  await button("Back to Reply to notice").press("Enter");
  await page.getByRole("navigation", { name: "Sections" }).getByRole("button", { name: "Invoice" }).click();
  await page.getByRole("row", { name: "INV-26-27-0002" }).waitFor();
  // The amount is shown as revenue, as profit, and in the rows of the proforma and the invoice.
  await expect.poll(() => page.getByText("₹5000.00").count()).toBe(4);
});

test("deleting a receipt makes its proforma unpaid again", async () => {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Invoices", { exact: true }).click();
  await page.getByRole("tab", { name: "Receipts" }).click();
  await page.getByRole("row", { name: "RCP-26-27-0001 Rao & Partners Silk House ₹600" }).waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Delete receipt RCP-26-27-0001").click();
  await waitForText("No receipts yet");
  expect(await call("invoices.get", { id: proforma.id })).toMatchObject({ amountPaid: 0, balance: 8050 });
});

test("an invoice can be viewed, downloaded as a PDF and sent by email", async () => {
  await page.getByRole("tab", { name: "Invoice", exact: true }).click();
  await page.getByRole("row", { name: invoice.documentNumber }).click();
  await waitForSheetText("State Code: 27");
  await waitForSheetText("INR Two Thousand Nine Hundred Fifty Only");
  expect(await invoiceSheet.getByRole("row", { name: "GST Return" }).innerText()).toMatch(
    /₹225 \(9%\)\s+₹225 \(9%\)/,
  );

  // Payments can also be recorded for a draft.
  const receipt = await call("payments.record", {
    ...{ billingOrgId, clientId, amount: 50, method: "UPI", paymentDate: "2027-01-05" },
    allocations: [{ invoiceId: invoice.id, amountApplied: 50 }],
  });
  await waitForSheetText("Partially Paid");
  await button("Preview & Download PDF").click();
  await page.getByRole("document").locator("canvas").first().waitFor();
  await button("Download").click();
  await waitForText("PDF downloaded");
  await waitForText(
    `Downloading the PDF also issues the invoice, so ${invoice.documentNumber} isn't a draft any more.`,
  );
  const file = readFileSync(join(dataFolder, "downloads", `${invoice.documentNumber}.pdf`), "latin1");
  expect(file).toMatch(/^%PDF/);
  await button("Close").click();
  await call("payments.delete", { id: receipt.id });
  await waitForSheetText("Sent");

  await page.getByRole("main").getByRole("button", { name: "Email" }).click();
  await page.getByRole("textbox", { name: "To" }).fill("kiran@silk.example, , no address");
  await button("Send").click();
  await waitForText("Could not send email");
  await page.getByRole("textbox", { name: "To" }).fill("kiran@silk.example, , meera@silk.example");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Send").click();
  await waitForText("Email sent");
  expect(server.lastMessage()).toContain("kiran@silk.example, meera@silk.example");
  await waitForSheetText("Sent");
});

test("tasks and follow-ups can be added to an invoice, and the sidebar also works in a small window", async () => {
  await button("Link Task").click();
  await sidebar.getByRole("combobox").click();
  await page.getByRole("option", { name: "Reply to notice" }).click();
  await button("Unlink Reply to notice").waitFor();
  await expect.poll(() => button("Link Task").evaluate((it) => it === document.activeElement)).toBe(true);
  await button("New follow-up").click();
  await page.getByPlaceholder("Note (optional)").fill("Ring Kiran");
  await button("Add Follow-Up").click();
  await page.getByRole("checkbox", { name: "05 Jan 2027 — Ring Kiran" }).click();
  await sidebar.getByText("completed a follow-up").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await page.setViewportSize({ width: 960, height: 560 });
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Unlink Reply to notice").click();
  await waitForText("No tasks linked.");

  await button("More").click();
  await page.getByRole("menuitem", { name: "Delete Invoice" }).click();
  await waitForText("Invoice deleted");
  await invoiceSheet.waitFor({ state: "detached" });
});

test("a deleted invoice disappears from the screen, even if its closed follow-up form contains text", async () => {
  const { id, documentNumber } = await createInvoice("invoice");
  await page.getByRole("row", { name: documentNumber }).click();
  await button("New follow-up").press("Enter");
  await page.getByPlaceholder("Note (optional)").fill("Ring Kiran");
  await button("New follow-up").press("Enter");
  await call("invoices.delete", { id });
  await page.getByRole("heading", { name: "Document not found." }).waitFor();
});
