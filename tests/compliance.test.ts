import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { call } = owner;
const gstin = "24AAKCA4821M1ZK";
const { id: silk } = await owner.client("Silk House", { gstin });
const { id: mill } = await owner.client("Cotton Mill");
const service = (name: string, frequency: "Monthly" | "Half Yearly", targetDueDay: number) =>
  call("services.create", { name, category: "GST", frequency, targetDueDay });
const { id: monthly } = await service("GSTR-3B", "Monthly", 20);
const { id: halfYearly } = await service("CMP-08", "Half Yearly", 18);
const work = (clientId: string, serviceId: string, periodKey: string) =>
  call("tasks.generateForPeriod", { clientId, serviceId, periodKey, startDate: "2026-08-01" });
const july = await work(silk, monthly, "2026-07");
await work(silk, monthly, "2026-08");
const half = await work(mill, halfYearly, "2026-H1");

const { page } = await startSignedIn(server, owner.email);
await page.clock.setFixedTime("2026-08-20T12:00:00Z");
await page.getByRole("button", { name: "Compliance", exact: true }).click();

const showTab = (name: string) => page.getByRole("tab", { name, exact: true }).click();
/** What a client's row says of a period, by the head of its column. */
async function cell(client: string, period: string) {
  const heads = await page.locator("thead tr").nth(1).locator("th").allInnerTexts();
  const cells = await page.getByRole("row", { name: client }).getByRole("cell").allInnerTexts();
  return cells[heads.indexOf(period)];
}

test("a return is pending through its day, then missed, and filed or not applicable once marked", async () => {
  await expect.poll(() => cell("Silk House", "Jul 26")).toBe("PENDING");
  expect(await cell("Silk House", "Jun 26")).toBe("—");
  expect(await cell("Cotton Mill", "FY")).toBe("PENDING");
  expect(await findBarriers(page)).toEqual([]);

  await page.clock.setFixedTime("2026-08-21T01:00:00Z");
  await showTab("Logs");
  await showTab("GST");
  await expect.poll(() => cell("Silk House", "Jul 26")).toBe("MISSED");
  expect(await cell("Silk House", "Aug 26")).toBe("PENDING");

  await call("tasks.updateBilling", { id: july.id, filingStatus: "Filed" });
  await call("tasks.updateBilling", { id: half.id, filingStatus: "Not Applicable" });
  await expect.poll(() => cell("Silk House", "Jul 26")).toBe("FILED");
  await expect.poll(() => cell("Cotton Mill", "FY")).toBe("N/A");
});

test("the calendar shows what has fallen due, and leads to the client's returns", async () => {
  await showTab("Calendar");
  const day = (date: string) =>
    page.getByRole("listitem").filter({ has: page.locator(`[datetime="${date}"]`) });
  await expect.poll(() => day("2026-08-20").innerText()).toContain("1/1 Filed");
  await call("tasks.updateBilling", { id: july.id, filingStatus: "Not Applicable" });
  await expect.poll(() => day("2026-08-20").innerText()).toContain("N/A");
  // A day on which nothing needs filing says nothing of it.
  expect(await day("2026-08-20").innerText()).not.toContain("Filed");
  expect(await findBarriers(page)).toEqual([]);
  await page.getByRole("button", { name: "Next month" }).click();
  await page.getByText("September 2026").waitFor();
  // The return for August stays out of sight until September has begun.
  expect(await day("2026-09-20").innerText()).toBe("20");
  await page.getByRole("button", { name: "September 2026" }).click();
  await day("2026-08-20").getByRole("button", { name: "GSTR-3B - Jul 2026" }).click();

  const search = page.getByPlaceholder("Search by GSTIN");
  await expect.poll(() => search.inputValue()).toBe("Silk House");
  expect(await page.getByText("Cotton Mill").count()).toBe(0);
  await search.fill("cmp");
  await page.getByText("Cotton Mill").waitFor();
  await search.fill(gstin.toLowerCase());
  await page.getByRole("button", { name: "Silk House" }).click();
  await page.getByRole("heading", { name: "Silk House" }).waitFor();
});
