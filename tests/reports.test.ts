import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";
import { signIn, signOut } from "./signIn";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
await asha.call("roles.create", { name: "Reader", grants: [{ module: "reports", action: "view" }] });
const reportReader = await server.hire(asha.user, "Reader", "Chetan Das");
const client = await asha.client("Silk, House");
const { page, dataFolder } = await startSignedIn(server, asha.email);
await page.clock.setFixedTime(server.context.clock.now());

const button = (name: string) => page.getByRole("button", { name, exact: true });
const waitForText = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const figureCard = (label: string) => page.getByText(label, { exact: true }).first().locator("..");
const row = (name: string) => page.getByRole("row", { name }).first();
const openReport = async (name: string) => {
  await page.getByRole("navigation").getByRole("button", { name: "Reports" }).first().click();
  await page
    .getByRole("main")
    .getByRole("button", { name: new RegExp(`\\. ?${name}$`) })
    .click();
};
const readExport = (name: string) => readFile(join(dataFolder, "downloads", name), "utf8").catch(() => "");

test("a task counts for both of its assignees, and the profit is its revenue minus its cost", async () => {
  const { id: taskId } = await asha.call("tasks.create", {
    clientId: client.id,
    name: "GSTR-9",
    startDate: "2027-01-04",
    assigneeIds: [bina.user.id, asha.user.id],
  });
  await asha.call("team.update", { id: bina.user.id, profile: { costPerHour: "500" } });
  const logTime = ({ call }: Pick<typeof bina, "call">, startTime: string, endTime: string) =>
    call("timesheet.create", { date: "2027-01-04", startTime, endTime, logType: "task_linked", taskId });
  await logTime(bina, "10:00", "12:00");
  await logTime(asha, "10:00", "11:20");
  await logTime(asha, "12:00", "13:20");
  await asha.call("taskExpenses.create", {
    taskId,
    particulars: "Courier",
    amount: 300,
    expenseDate: "2027-01-05",
    transactionType: "Non-Billable",
    paymentType: "UPI",
    incurredBy: "Firm",
  });
  const { id: billingOrgId } = await asha.call("billingOrgs.create", { legalName: "Rao & Partners" });
  const invoice = await asha.call("invoices.create", {
    documentType: "invoice",
    billingOrgId,
    clientId: client.id,
    issueDate: "2027-01-05",
    dueDate: "2027-01-20",
    lineItems: [{ description: "GSTR-9", price: 5000, taxRatePercent: 18, taskId }],
  });
  await asha.call("invoices.sendEmail", { id: invoice.id, to: ["accounts@silk.example"] });

  await openReport("Performance");
  await waitForText("Team: Performance");
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await openReport("User");
  await expect.poll(() => row("Bina Shah").innerText()).toMatch(/1\s+1\s+0\s+—/);
  await expect.poll(() => row("Asha Rao").innerText()).toMatch(/1\s+1\s+0\s+—/);
  expect(await figureCard("Total Tasks").innerText()).toMatch(/^1\s/);
  await openReport("Client");
  await row("Silk, House").waitFor();
  await button("Export").click();
  await expect
    .poll(() => readExport("Tasks-By-Client.csv"))
    .toBe('Client,Total Tasks,Open,Completed,Overdue\n"Silk, House",1,1,0,0');

  await openReport("Timesheet");
  await waitForText("Silk, House (2.67h)");
  await page.getByLabel("To", { exact: true }).fill("2027-01-03");
  await expect.poll(() => row("Asha Rao").innerText()).toMatch(/0\.00\s+—/);

  await openReport("Profitability Report");
  await expect.poll(() => figureCard("Total Profit").innerText()).toContain("₹3,700");
  expect(await figureCard("Margin %").innerText()).toContain("74.0%");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await logTime(bina, "14:00", "15:00");
  await expect.poll(() => figureCard("Total Profit").innerText()).toContain("₹3,200");
});

test("the activity log loads fifty entries at a time, and keeps them if loading more fails", async () => {
  const rows = Array.from({ length: 120 }, (_, number) => ({
    businessName: `Client ${number}`,
    legalName: `Client ${number}`,
    businessEntity: "Trust",
  }));
  await asha.call("clients.import", { rows });
  await button("Task").first().click();
  await page.getByRole("button", { name: "Activity" }).first().click();
  await waitForText("Asha Rao");
  await button("Reset").click();
  await page.getByLabel("Module").click();
  await page.getByRole("option", { name: "Clients", exact: true }).click();
  const entries = page.getByRole("main").getByRole("listitem");
  await expect.poll(() => entries.count()).toBe(50);
  await asha.call("team.deactivate", { id: bina.user.id });
  await page.getByLabel("User").click();
  await page.getByRole("option", { name: "Bina Shah" }).click();
  await waitForText("Nothing matches these filters.");
  await page.getByLabel("User").click();
  await page.getByRole("option", { name: "Everyone" }).click();
  await expect.poll(() => entries.count()).toBe(50);
  await button("Export").click();
  await expect.poll(async () => (await readExport("Activity-Log.csv")).split("\n").length).toBe(51);
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await server.restart(async () => {
    await button("Load more").click();
    await button("Couldn't load more. Try again").waitFor();
    expect(await entries.count()).toBe(50);
  });
  await page.getByRole("button", { name: /oad more/ }).click();
  await expect.poll(() => entries.count()).toBe(100);
  await button("Load more").click();
  await expect.poll(() => entries.count()).toBeGreaterThan(119);
  expect(await button("Load more").count()).toBe(0);
  await page.getByLabel("Search activity").fill("client 119");
  await expect.poll(() => entries.count()).toBe(1);
});

test("users who may not see the team get an error instead of an empty report", async () => {
  await signOut(page);
  await signIn(page, server, reportReader.email);
  await openReport("Employee Stipend");
  await waitForText("Couldn't load report");
  expect(await page.getByText("No team members").count()).toBe(0);
});
