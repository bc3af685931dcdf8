import type { StaffRequest } from "@server/api/defineHandlers";
import { handlers } from "@server/handlers";
import { Refusal } from "@server/store/refusal";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const createService = (
  name: string,
  category: string,
  frequency: "Monthly" | "Quarterly" | "Yearly",
  more = {},
) => firm.call("services.create", { name, category, frequency, isRecurring: true, ...more });
const client = await firm.client("Aarohan Textiles");
const otherClient = await firm.client("Bhandari Foods");
const gstReturn = await createService("GSTR-3B", "GST", "Monthly", { startDay: 1, targetDueDay: 20 });
const tdsPayment = await createService("TDS Payment", "TDS/TCS", "Monthly", {
  dueTiming: "Within period",
  targetDueDay: 25,
});
const statutoryAudit = await createService("Statutory Audit", "Audit", "Yearly");
for (const { id: serviceId } of [gstReturn, tdsPayment, statutoryAudit]) {
  await firm.call("clientServiceEnrollments.toggle", {
    clientId: client.id,
    serviceId,
    enabled: true,
    activeFrom: "2026-08",
  });
}
const { page } = await startSignedIn(server, firm.email);
await page.clock.setFixedTime("2026-08-10T04:30:00Z");

const button = (name: string) => page.getByRole("button", { name, exact: true });
const openTab = (name: string) =>
  page.getByRole("tablist", { name: "Client", exact: true }).getByRole("tab", { name }).click();

const getCellTexts = (service: string) =>
  page
    .getByRole("row", { name: new RegExp(`^${service} `) })
    .getByRole("cell")
    .allInnerTexts();
const cell = (service: string, place: number) =>
  page
    .getByRole("row", { name: new RegExp(`^${service} `) })
    .getByRole("cell")
    .nth(place)
    .getByRole("button");
const throwError = () => {
  throw new Refusal("server_error", "The disk is full.");
};
const waitForToast = (text: string) => page.getByRole("status").getByText(text, { exact: true }).waitFor();

async function openClient() {
  await button("Clients").first().click();
  await page.getByRole("row", { name: "Aarohan Textiles" }).click();
  await openTab("Recurring");
}
await openClient();

test("tasks are created for all periods due this month, and the dialog keeps those that have failed", async () => {
  await button("Trigger all due this month (2)").waitFor();
  expect((await getCellTexts("GSTR-3B")).slice(2, 5)).toEqual(["N/A", "+ TRIGGER", "SCHEDULED"]);
  expect((await getCellTexts("TDS Payment")).slice(3, 6)).toEqual(["N/A", "+ TRIGGER", "SCHEDULED"]);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Trigger all due this month (2)").click();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  const originalHandler = handlers["tasks.generateForPeriod"];
  handlers["tasks.generateForPeriod"] = {
    right: "task:create",
    run: (request: StaffRequest, work: unknown) => {
      if ((work as { serviceId: string }).serviceId === tdsPayment.id) throwError();
      return originalHandler.run(request as never, work);
    },
  };
  await button("Create 2 Tasks").dblclick();
  await waitForToast("TDS Payment — Aug 2026: The disk is full.");
  handlers["tasks.generateForPeriod"] = originalHandler;
  await button("Create Task").click();
  await expect.poll(() => page.getByRole("dialog").count()).toBe(0);
  expect(await button("Trigger all due this month").isDisabled()).toBe(true);
  const { items } = await firm.call("tasks.list", { clientId: client.id });
  expect(items.map(({ name, startDate, targetDate }) => [name, startDate, targetDate])).toEqual([
    ["GSTR-3B - Jul 2026", "2026-08-01", "2026-08-20"],
    ["TDS Payment - Aug 2026", "2026-08-01", "2026-08-25"],
  ]);
});

test("a filed return is marked as filed, and isn't shown as due later", async () => {
  await cell("GSTR-3B", 3).click();
  await button("Edit").last().click();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await page.getByLabel("Status").click();
  await page.getByRole("option", { name: "Filed", exact: true }).click();
  await page.getByLabel("Reference Number").fill("AA2708");
  await button("Save").click();
  await waitForToast("Compliance updated");
  await page.getByRole("dialog").getByText("AA2708").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Close").last().click();
  expect(await cell("GSTR-3B", 3).innerText()).toBe("FILED");

  await page.clock.setFixedTime("2026-08-26T04:30:00Z");
  await openTab("Compliance");
  expect((await getCellTexts("GSTR-3B")).slice(2, 5)).toEqual(["N/A", "—", "—"]);
  expect((await getCellTexts("TDS Payment")).slice(3, 6)).toEqual(["N/A", "NOT FILED", "—"]);
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("one table shows all clients' services, and a change for one client loads only this client's services", async () => {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Task", { exact: true }).click();
  await page.getByRole("tablist", { name: "Tasks" }).getByRole("tab", { name: "Recurring" }).click();
  const filedRow = page.getByRole("row", { name: "Aarohan Textiles GSTR-3B N/A N/A N/A FILED SCHEDULED" });
  await filedRow.waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);

  const originalHandler = handlers["clientServiceEnrollments.list"];
  const requestedClientIds = new Set<string>();
  let isFailing = true;
  handlers["clientServiceEnrollments.list"] = {
    right: "clients:view",
    run: (request: StaffRequest, query: unknown) => {
      requestedClientIds.add((query as { clientId: string }).clientId);
      return isFailing ? throwError() : originalHandler.run(request as never, query);
    },
  };
  const terms = { clientId: otherClient.id, serviceId: gstReturn.id, enabled: true, activeFrom: "2026-04" };
  await firm.call("clientServiceEnrollments.toggle", terms);
  await page.getByText("Couldn't load services for 1 of 2 clients — the schedule").waitFor();
  isFailing = false;
  await button("Try again").click();
  await page.getByRole("row", { name: "Bhandari Foods GSTR-3B + TRIGGER" }).waitFor();
  expect([...requestedClientIds]).toEqual([otherClient.id]);

  await page.getByLabel("Search", { exact: true }).last().fill("textiles gstr");
  await expect.poll(() => page.getByRole("row").count()).toBe(3);
  expect(await filedRow.isVisible()).toBe(true);
  await button("Aarohan Textiles").click();
  await page.getByText("Recurring Services").waitFor();
});

test("in April, the last periods of the past year are due, and periods are only offered once the tasks are loaded", async () => {
  await page.clock.setFixedTime("2027-04-05T04:30:00Z");
  const originalHandler = handlers["tasks.list"];
  handlers["tasks.list"] = { right: "anyStaff", run: throwError };
  // Without a new task, the server would return its cached answer instead of calling the handler.
  await firm.call("tasks.create", { clientId: client.id, name: "Reply to notice", startDate: "2027-04-05" });
  await page.reload();
  await openClient();
  await page.getByText("Couldn't load recurring services").waitFor();
  handlers["tasks.list"] = originalHandler;
  await button("Try again").click();
  await button("Trigger all due this month (3)").click();
  expect(await page.getByRole("dialog").getByRole("listitem").allInnerTexts()).toEqual([
    "GSTR-3B\nMar 2027",
    "TDS Payment\nApr 2027",
    "Statutory Audit\nFY 2026-27",
  ]);
});
