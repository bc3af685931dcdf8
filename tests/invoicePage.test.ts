import { readFileSync } from "node:fs";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { call } = firm;
const { id: clientId } = await firm.client("Silk House", {
  state: "Maharashtra",
  email: "kiran@silk.example",
});
const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Partners" });
const returns = { description: "GST Return", hsnSac: "998231", quantity: 2, price: 1250, taxRatePercent: 18 };
const issue = (documentType: "invoice" | "proforma") =>
  call("invoices.create", {
    documentType,
    billingOrgId,
    clientId,
    issueDate: "2027-01-05",
    dueDate: "2027-01-20",
    lineItems: [returns],
  });
const proforma = await issue("proforma");
const invoice = await issue("invoice");
const days = { startDate: "2027-01-04", targetDate: "2027-01-04" };
const service = await call("services.create", { name: "Reply to notice", category: "GST", frequency: "-" });
await call("tasks.create", { clientId, serviceId: service.id, name: "Reply to notice", ...days });
// The work on it is billed all the same.
await call("services.delete", { id: service.id });
const { page, dataFolder } = await startSignedIn(server, firm.email);
await page.clock.setFixedTime(server.context.clock.now());

const button = (name: string) => page.getByRole("button", { name, exact: true });
const sees = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const sheet = page.getByRole("article");
const aside = page.getByRole("complementary", { name: "About this document" });
const says = (text: string) => expect.poll(() => sheet.innerText()).toContain(text);

test("a finished task is billed on a draft, beside what a colleague has just added", async () => {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Task", { exact: true }).click();
  await page.getByRole("tab", { name: "Task List" }).click();
  await page.getByRole("row", { name: "Reply to notice" }).click();
  await button("Complete").click();
  await button("Yes, create invoice").click();
  await button("Change").waitFor();
  await sees("Silk House");
  await page.getByRole("button", { name: "Back to Reply to notice" }).click();

  await page.getByRole("navigation", { name: "Sections" }).getByRole("button", { name: "Invoice" }).click();
  await button("Add").click();
  await page.getByRole("menuitem", { name: "Link Existing Invoice" }).click();
  await page.getByLabel("Draft Invoice").click();
  await page.getByRole("option", { name: proforma.documentNumber }).click();
  await page.getByLabel("Amount").fill("5000");
  expect(await findBarriers(page)).toEqual([]);
  const travel = { description: "Travel", quantity: 1, price: 100 };
  await call("invoices.update", { id: proforma.id, lineItems: [...proforma.lineItems, travel] });
  await button("Link").dblclick();
  await sees("Invoice linked");
  await expect.poll(() => page.getByText("₹5000.00").count()).toBe(3);
  const { lineItems } = await call("invoices.get", { id: proforma.id });
  expect(lineItems.map(({ description }) => description)).toEqual([
    "GST Return",
    "Travel",
    "Reply to notice",
  ]);
  expect(await findBarriers(page)).toEqual([]);
});

test("a proforma becomes an invoice, which has the money that came in for it", async () => {
  await button(proforma.documentNumber).click();
  await button("Record Payment").click();
  await page.getByRole("textbox", { name: "Amount", exact: true }).fill("600");
  const applied = page.getByLabel(`Amount for ${proforma.documentNumber}`);
  await applied.fill("601");
  expect(await button("Save Payment").isDisabled()).toBe(true);
  await applied.fill("500");
  expect(await findBarriers(page)).toEqual([]);
  await button("Save Payment").dblclick();
  await sees("Payment recorded");
  await sees(
    "₹100 is an advance. When the next invoice is issued, the advance pays the invoices that are due first.",
  );
  await says("Partially Paid");
  await button("Mark as Invoice").dblclick();
  await sees("Converted to INV-26-27-0002");
  await says("(-) ₹500");
  await aside.getByRole("button", { name: "RCP-26-27-0001 ₹500" }).waitFor();
  const next = await issue("invoice");
  await call("invoices.update", { id: next.id, status: "sent" });
  await aside.getByRole("button", { name: "RCP-26-27-0001 ₹600" }).waitFor();

  await button(`Back to ${proforma.documentNumber}`).click();
  await button("View INV-26-27-0002").waitFor();
  // A second press at the same place would be taken for the end of a double click.
  await button("Back to Reply to notice").press("Enter");
  await page.getByRole("navigation", { name: "Sections" }).getByRole("button", { name: "Invoice" }).click();
  await page.getByRole("row", { name: "INV-26-27-0002" }).waitFor();
  // Once as revenue, once as profit, and once in each of the two rows.
  await expect.poll(() => page.getByText("₹5000.00").count()).toBe(4);
});

test("a receipt that is deleted takes its money back", async () => {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Invoices", { exact: true }).click();
  await page.getByRole("tab", { name: "Receipts" }).click();
  await page.getByRole("row", { name: "RCP-26-27-0001 Rao & Partners Silk House ₹600" }).waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await button("Delete receipt RCP-26-27-0001").click();
  await sees("No receipts yet");
  expect(await call("invoices.get", { id: proforma.id })).toMatchObject({ amountPaid: 0, balance: 8050 });
});

test("an invoice is read, kept as a PDF and mailed", async () => {
  await page.getByRole("tab", { name: "Invoice", exact: true }).click();
  await page.getByRole("row", { name: invoice.documentNumber }).click();
  await says("State Code: 27");
  await says("INR Two Thousand Nine Hundred Fifty Only");
  expect(await sheet.getByRole("row", { name: "GST Return" }).innerText()).toMatch(
    /₹225 \(9%\)\s+₹225 \(9%\)/,
  );

  // Money may come in for a draft.
  const receipt = await call("payments.record", {
    ...{ billingOrgId, clientId, amount: 50, method: "UPI", paymentDate: "2027-01-05" },
    allocations: [{ invoiceId: invoice.id, amountApplied: 50 }],
  });
  await says("Partially Paid");
  await button("Preview & Download PDF").click();
  await page.getByRole("document").locator("canvas").first().waitFor();
  await button("Download").click();
  await sees("PDF downloaded");
  await sees(`${invoice.documentNumber} is issued now, as if it had been mailed.`);
  const file = readFileSync(join(dataFolder, "downloads", `${invoice.documentNumber}.pdf`), "latin1");
  expect(file).toMatch(/^%PDF/);
  await button("Close").click();
  await call("payments.delete", { id: receipt.id });
  await says("Sent");

  await page.getByRole("main").getByRole("button", { name: "Email" }).click();
  await page.getByRole("textbox", { name: "To" }).fill("kiran@silk.example, , no address");
  await button("Send").click();
  await sees("Could not send email");
  await page.getByRole("textbox", { name: "To" }).fill("kiran@silk.example, , meera@silk.example");
  expect(await findBarriers(page)).toEqual([]);
  await button("Send").click();
  await sees("Email sent");
  expect(server.lastMessage()).toContain("kiran@silk.example, meera@silk.example");
  await says("Sent");
});

test("what belongs to an invoice comes and goes beside it, also in a small window", async () => {
  await button("Link Task").click();
  await aside.getByRole("combobox").click();
  await page.getByRole("option", { name: "Reply to notice" }).click();
  await button("Unlink Reply to notice").waitFor();
  await expect.poll(() => button("Link Task").evaluate((it) => it === document.activeElement)).toBe(true);
  await button("New follow-up").click();
  await page.getByPlaceholder("Note (optional)").fill("Ring Kiran");
  await button("Add Follow-Up").click();
  await page.getByRole("checkbox", { name: "05 Jan 2027 — Ring Kiran" }).click();
  await aside.getByText("completed a follow-up").waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await page.setViewportSize({ width: 960, height: 560 });
  expect(await findBarriers(page)).toEqual([]);
  await button("Unlink Reply to notice").click();
  await sees("No tasks linked.");

  await button("More").click();
  await page.getByRole("menuitem", { name: "Delete Invoice" }).click();
  await sees("Invoice deleted");
  await sheet.waitFor({ state: "detached" });
});

test("a follow-up that was put aside doesn't keep a deleted invoice on the screen", async () => {
  const { id, documentNumber } = await issue("invoice");
  await page.getByRole("row", { name: documentNumber }).click();
  await button("New follow-up").press("Enter");
  await page.getByPlaceholder("Note (optional)").fill("Ring Kiran");
  await button("New follow-up").press("Enter");
  await call("invoices.delete", { id });
  await page.getByRole("heading", { name: "Document not found." }).waitFor();
});
