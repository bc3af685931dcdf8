import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { call } = owner;
const gstin = "24AAKCA4821M1ZK";
const { id: silkHouseId } = await owner.client("Silk House", { gstin });
const { id: cottonMillId } = await owner.client("Cotton Mill");
const createGstService = (name: string, frequency: "Monthly" | "Half Yearly", targetDueDay: number) =>
  call("services.create", { name, category: "GST", frequency, targetDueDay });
const { id: monthlyServiceId } = await createGstService("GSTR-3B", "Monthly", 20);
const { id: halfYearlyServiceId } = await createGstService("CMP-08", "Half Yearly", 18);
const createTask = (clientId: string, serviceId: string, periodKey: string) =>
  call("tasks.generateForPeriod", { clientId, serviceId, periodKey, startDate: "2026-08-01" });
const julyTask = await createTask(silkHouseId, monthlyServiceId, "2026-07");
await createTask(silkHouseId, monthlyServiceId, "2026-08");
const halfYearTask = await createTask(cottonMillId, halfYearlyServiceId, "2026-H1");

const { page } = await startSignedIn(server, owner.email);
await page.clock.setFixedTime("2026-08-20T12:00:00Z");
await page.getByRole("button", { name: "Compliance", exact: true }).click();

const showTab = (name: string) => page.getByRole("tab", { name, exact: true }).click();
/** `period` is the heading of the column, such as "Jul 26". */
async function getCellText(client: string, period: string) {
  const headings = await page.locator("thead tr").nth(1).locator("th").allInnerTexts();
  const cells = await page.getByRole("row", { name: client }).getByRole("cell").allInnerTexts();
  return cells[headings.indexOf(period)];
}

test("a return is pending until its due date and missed afterwards, unless it is filed or not applicable", async () => {
  await expect.poll(() => getCellText("Silk House", "Jul 26")).toBe("PENDING");
  expect(await getCellText("Silk House", "Jun 26")).toBe("—");
  expect(await getCellText("Cotton Mill", "FY")).toBe("PENDING");
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await page.clock.setFixedTime("2026-08-21T01:00:00Z");
  await showTab("Logs");
  await showTab("GST");
  await expect.poll(() => getCellText("Silk House", "Jul 26")).toBe("MISSED");
  expect(await getCellText("Silk House", "Aug 26")).toBe("PENDING");

  await call("tasks.updateBilling", { id: julyTask.id, filingStatus: "Filed" });
  await call("tasks.updateBilling", { id: halfYearTask.id, filingStatus: "Not Applicable" });
  await expect.poll(() => getCellText("Silk House", "Jul 26")).toBe("FILED");
  await expect.poll(() => getCellText("Cotton Mill", "FY")).toBe("N/A");
});

test("the calendar shows returns up to this month, and a click opens the client's returns", async () => {
  await showTab("Calendar");
  const getDay = (date: string) =>
    page.getByRole("listitem").filter({ has: page.locator(`[datetime="${date}"]`) });
  await expect.poll(() => getDay("2026-08-20").innerText()).toContain("1/1 Filed");
  await call("tasks.updateBilling", { id: julyTask.id, filingStatus: "Not Applicable" });
  await expect.poll(() => getDay("2026-08-20").innerText()).toContain("N/A");
  // A day without returns that need filing shows no count.
  expect(await getDay("2026-08-20").innerText()).not.toContain("Filed");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await page.getByRole("button", { name: "Next month" }).click();
  await page.getByText("September 2026").waitFor();
  // The return for August, which is due in September, isn't shown before September.
  expect(await getDay("2026-09-20").innerText()).toBe("20");
  await page.getByRole("button", { name: "September 2026" }).click();
  await getDay("2026-08-20").getByRole("button", { name: "GSTR-3B - Jul 2026" }).click();

  const search = page.getByPlaceholder("Search by GSTIN");
  await expect.poll(() => search.inputValue()).toBe("Silk House");
  expect(await page.getByText("Cotton Mill").count()).toBe(0);
  await search.fill("cmp");
  await page.getByText("Cotton Mill").waitFor();
  await search.fill(gstin.toLowerCase());
  await page.getByRole("button", { name: "Silk House" }).click();
  await page.getByRole("heading", { name: "Silk House" }).waitFor();
});
