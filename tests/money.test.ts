import { readFileSync } from "node:fs";
import { join } from "node:path";
import { openMailServer } from "@server/demo/mail/openMailServer";
import { startTestServer } from "@server/testing";
import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";
import { afterAll, expect, test } from "vitest";
import { GMAIL } from "@/contract/constants/emailAccounts";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const mailServer = await openMailServer();
afterAll(() => mailServer.close());
const server = await startTestServer({ mailHosts: mailServer.hosts });
const { call, client, email, user } = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const password = "abcdefghijklmnop";
mailServer.state.createMailbox(email, password);
mailServer.state.createMailbox("kiran@silk.example", password);
await call("emailAccounts.connect", { emailAddress: email, password, ...GMAIL });
const silk = await client("Silk House", { state: "Maharashtra", email: "kiran@silk.example" });
const jute = await client("Jute House");
const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Partners" });
const createInvoice = (
  issueDate: string,
  price: number,
  fields: { clientId?: string; taskId?: string } = {},
) =>
  call("invoices.create", {
    ...{ documentType: "invoice", billingOrgId, clientId: fields.clientId ?? silk.id, issueDate },
    dueDate: issueDate,
    lineItems: [{ description: "Audit", price, taxRatePercent: 18, taskId: fields.taskId }],
  });
const { page, dataFolder } = await startSignedIn(server, email);
await page.clock.setFixedTime(server.context.clock.now());

const button = (name: string) => page.getByRole("button", { name, exact: true });
const waitForText = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const invoiceSheet = page.getByRole("article");
const waitForSheetText = (text: string) => expect.poll(() => invoiceSheet.innerText()).toContain(text);
const figureCard = (label: string) => page.getByText(label, { exact: true }).first().locator("..");
const openInvoices = () =>
  page.getByRole("navigation", { name: "Workspace" }).getByText("Invoices", { exact: true }).click();

/**
 * Checks the clients' ledgers and the outstanding amount against the sums of all invoices and receipts. Returns the billed
 * amount in rupees.
 */
async function checkTotals(): Promise<number> {
  const paise = (rupees: number) => Math.round(rupees * 100);
  const invoices = (await call("invoices.list", { documentType: "invoice" })).items;
  const billed = invoices
    .filter(({ status }) => status !== "draft")
    .flatMap(({ lineItems }) => lineItems)
    .reduce(
      (sum, { price, taxRatePercent = 0 }) => sum + paise(price) + Math.round(price * taxRatePercent),
      0,
    );
  const receipts = (await call("payments.list", {})).items;
  const received = receipts.reduce((sum, { amount }) => sum + paise(amount), 0);
  const advances = receipts.reduce((sum, { unallocatedAmount }) => sum + paise(unallocatedAmount), 0);
  let owed = 0;
  for (const { id } of [silk, jute]) {
    const { items } = await call("clients.getLedger", { id, fy: 2026 });
    owed += paise(items.at(-1)?.balance ?? 0);
  }
  expect(owed).toBe(billed - received);
  const { statCards } = await call("salesAnalytics.dashboard", { fy: 2026 });
  expect(paise(statCards.totalOutstanding)).toBe(owed + advances);
  return billed / 100;
}

test("an advance pays the next invoice that is issued, even if the mail server refuses one of the recipients", async () => {
  await openInvoices();
  await page.getByRole("tab", { name: "Receipts" }).click();
  await button("Record Payment").click();
  const dialog = page.getByRole("dialog");
  await dialog.getByLabel("Billing Organization").click();
  await page.getByRole("option", { name: "Rao & Partners" }).click();
  await dialog.getByLabel("Client").click();
  await page.getByRole("option", { name: /Silk House/ }).click();
  await dialog.getByRole("textbox", { name: "Amount", exact: true }).fill("5000");
  await dialog.getByLabel("Payment Date").fill("2027-01-06");
  await button("Save Payment").click();
  await page.getByText("This day is in the future.").first().waitFor();
  await dialog.getByLabel("Payment Date").fill("2026-03-31");
  await button("Save Payment").click();
  await waitForText(
    "₹5,000 is an advance. When the next invoice is issued, the advance pays the invoices that are due first. RCP-25-26-0001 is listed in FY 2025-26.",
  );

  const { documentNumber } = await createInvoice("2027-01-05", 2000);
  await page.getByRole("tab", { name: "Invoice", exact: true }).click();
  await page.getByRole("row", { name: documentNumber }).click();
  await waitForSheetText("Draft");
  await page.getByRole("main").getByRole("button", { name: "Email" }).click();
  await page.getByRole("textbox", { name: "To" }).fill("kiran@silk.example, nobody@silk.example");
  await button("Send").click();
  await page
    .getByText("All other recipients have this mail, but the mail server refused nobody@silk.example")
    .first()
    .waitFor();
  await button("Cancel").click();
  await waitForSheetText("Paid");
  await waitForSheetText("(-) ₹2,360");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await openInvoices();
  await page.getByRole("tab", { name: "Receipts" }).click();
  await button("Previous period").click();
  await expect.poll(() => figureCard("Advance Amount").innerText()).toContain("₹2,640");
  await checkTotals();
});

test("an issued invoice shows the client's old name until it is saved again, and can't be due before its own date", async () => {
  const { id, documentNumber } = await createInvoice("2027-01-05", 1000);
  await call("clients.update", { id: silk.id, city: "Pune" });
  await page.getByRole("tab", { name: "Invoice", exact: true }).click();
  await page.getByRole("row", { name: documentNumber }).click();
  await waitForSheetText("Pune");
  await button("Preview & Download PDF").click();
  await page.getByRole("document").locator("canvas").first().waitFor();
  await call("clients.update", { id: silk.id, city: "Nashik" });
  await button("Download").click();
  await waitForText(
    `Downloading the PDF also issues the invoice, so ${documentNumber} isn't a draft any more.`,
  );
  const file = readFileSync(join(dataFolder, "downloads", `${documentNumber}.pdf`));
  const pdfPage = await (await getDocument({ data: new Uint8Array(file) }).promise).getPage(1);
  expect(JSON.stringify((await pdfPage.getTextContent()).items)).toContain("Nashik");
  await button("Close").click();
  await call("clients.update", { id: silk.id, businessName: "Silk & Sons", city: "Surat" });
  await page.reload();
  await waitForSheetText("Silk House");
  await button("More").click();
  await page.getByRole("menuitem", { name: "Edit Invoice" }).click();
  await page.getByLabel("Due Date").fill("2026-01-17");
  await button("Save").click();
  await page.getByText("The due date can't be before the date of the document.").first().waitFor();
  await page.getByLabel("Due Date").fill("2027-01-05");
  await button("Save").click();
  await waitForSheetText("Silk & Sons");
  await waitForSheetText("Surat");
  expect((await call("invoices.get", { id })).amountPaid).toBe(1180);
  await checkTotals();
});

test("outstanding amounts include earlier years, and a client's costs include work that wasn't billed", async () => {
  const audit = { clientId: jute.id, name: "Audit", startDate: "2026-12-01", assigneeIds: [user.id] };
  const { id: taskId } = await call("tasks.create", audit);
  await call("team.update", { id: user.id, profile: { costPerHour: "500" } });
  const timeEntry = { startTime: "09:00", endTime: "11:00" };
  await call("timesheet.create", { ...timeEntry, date: "2026-12-01", logType: "task_linked", taskId });
  const unbilledCall = { clientId: jute.id, name: "Call", logType: "non_task_linked" } as const;
  await call("timesheet.create", { ...timeEntry, ...unbilledCall, date: "2027-01-04" });
  for (const [day, price, fields] of [
    ["2026-03-31", 164_525.42, {}],
    ["2026-12-31", 1500, { taskId }],
    ["2027-01-05", 500, { taskId }],
  ] as const) {
    const { id } = await createInvoice(day, price, { clientId: jute.id, ...fields });
    await call("invoices.update", { id, status: "sent" });
  }
  await openInvoices();
  await page.getByRole("tab", { name: "Sales Analytics" }).click();
  await expect.poll(() => figureCard("Outstanding").innerText()).toContain("₹1,96,500");
  await button("Previous period").click();
  await expect.poll(() => figureCard("Total Billed").innerText()).toContain("₹1,94,140");
  await expect.poll(() => figureCard("Outstanding").innerText()).toContain("₹1,96,500");
  await button("Next period").click();
  await page.getByRole("button", { name: "GST Report" }).click();
  await expect.poll(() => page.getByRole("row", { name: "18%" }).innerText()).toContain("₹5,900");
  expect(await checkTotals()).toBe(5900 + 194_140);

  await page.getByRole("navigation").getByRole("button", { name: "Reports" }).first().click();
  await page
    .getByRole("main")
    .getByRole("button", { name: /Profitability Report$/ })
    .click();
  await expect
    .poll(() => page.getByRole("row", { name: "Jute House" }).first().innerText())
    .toMatch(/₹2,000\s+₹2,000\s+₹0/);
  await page.getByLabel("From").fill("2027-01-01");
  await expect
    .poll(() => page.getByRole("row", { name: "Jute House" }).first().innerText())
    .toMatch(/₹500\s+₹1,250\s+₹-750/);

  const { id } = await createInvoice("2027-01-05", 24_69_13_579.11);
  await call("invoices.update", { id, status: "sent" });
  await openInvoices();
  await page.getByRole("button", { name: "Receivable / Pending" }).click();
  const amountCells = page.getByRole("row", { name: "₹29,13,58,023.35" }).getByRole("cell", { name: "₹" });
  await amountCells.first().waitFor();
  const hiddenWidths = await amountCells.evaluateAll((cells) =>
    cells.map((cell) => cell.scrollWidth - cell.clientWidth),
  );
  expect(hiddenWidths).toEqual([0, 0, 0]);
});
