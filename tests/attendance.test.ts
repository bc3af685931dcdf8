import { randomUUID } from "node:crypto";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";
import { expect, test } from "vitest";
import { parseSpreadsheet } from "@/main/workbook";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const HOUR = 3600;
// The server's clock starts on Tuesday, 5 January 2027, at 09:30 in India.
const server = await startTestServer({ accessTokenSeconds: 30 * 24 * HOUR });
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const grants = (["view", "approve", "export"] as const).map((action) => ({
  module: "attendanceLeave" as const,
  action,
  scope: "all" as const,
}));
await owner.call("roles.create", { name: "Front desk", grants });
const bina = await server.hire(owner.user, "Front desk", "Bina Shah");
const { page, dataFolder } = await startSignedIn(server, bina.email);
await page.clock.install({ time: server.context.clock.now() });
await page.reload();

const button = (name: string) => page.getByRole("button", { name, exact: true });
const waitForText = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const row = (name: string | RegExp) => page.getByRole("row", { name });
const figure = (name: string) => page.locator("dl > div", { hasText: name }).locator("dd").innerText();
const logTime = (date: string, startTime: string, endTime: string) =>
  bina.call("timesheet.create", { date, startTime, endTime, logType: "non_task_linked" });

/** Advances the clock of the server, and sets that of the window to the same time. */
async function advanceClocks(hours: number) {
  server.advanceClock(hours * HOUR);
  await page.clock.setSystemTime(server.context.clock.now());
}

test("a user punches in, and can only punch out after logging time", async () => {
  await button("Punch In").dblclick();
  await waitForText("Punched in");
  await row(/^BS Bina Shah Present On Time/).waitFor();
  const seconds = () => page.getByText("Seconds").locator("..").innerText();
  const before = await seconds();
  await expect.poll(seconds).not.toBe(before);
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await advanceClocks(8);
  await expect.poll(() => figure("Active time")).toBe("08h 00m");
  await row(/08h:00m/).waitFor();
  await button("Punch Out").click();
  await waitForText("Log today's timesheet first");
  await logTime("2027-01-05", "09:30", "18:00");
  await button("Punch Out").click();
  await waitForText("Punched out");
  expect(await button("Done for today").isDisabled()).toBe(true);
});

test("a night shift ends in the morning, and a forgotten punch-out doesn't prevent the next punch-in", async () => {
  // To 22:00 on the next day.
  await advanceClocks(28.5);
  await button("Punch In").click();
  await button("Punch Out").waitFor();
  await logTime("2027-01-06", "22:00", "23:30");
  await advanceClocks(8);
  await row(/Bina Shah Absent/).waitFor();
  expect(await figure("Active time")).toBe("08h 00m");
  await button("Punch Out").click();
  await waitForText("Punched out");

  await button("Punch In").click();
  await button("Punch Out").waitFor();
  await advanceClocks(24);
  await button("Punch In").waitFor();
  expect(await figure("Punch in")).toBe("—");
});

test("a leave request shows another user's decision immediately, and can be withdrawn", async () => {
  const requestLeave = (call: typeof bina.call, startDate: string) =>
    call("leave.create", { leaveType: "casual", startDate, endDate: startDate, days: 1 });
  const own = await requestLeave(bina.call, "2027-01-11");
  await requestLeave(owner.call, "2027-01-12");
  await requestLeave(owner.call, "2027-01-10");
  await requestLeave(owner.call, "2027-01-13");
  await row(/^Bina Shah Casual Full day 11 Jan 2027 Requested/).waitFor();
  await owner.call("leave.approve", { id: own.id });
  await row(/^Bina Shah Casual Full day 11 Jan 2027 Approved/).waitFor();
  await row(/^Asha Rao Casual Full day 12 Jan/)
    .getByRole("button", { name: "Approve" })
    .click();
  await row(/^Asha Rao Casual Full day 12 Jan 2027 Approved/).waitFor();
  // The focus doesn't move to the "Approve" button of another request. Otherwise, pressing Space to scroll would approve
  // that one too.
  await page.locator(":focus:not(button)").waitFor();
  // The Tab key continues at the next request, not at the first one.
  await page.keyboard.press("Tab");
  await row(/^Asha Rao Casual Full day 13 Jan/)
    .locator(":focus")
    .waitFor();
  await button("Delete leave request").click();
  await button("Delete").click();
  await row(/^Bina Shah Casual/).waitFor({ state: "detached" });
});

test("the attendance of sixty staff members can be searched, exported to Excel, and printed on several pages", async () => {
  const { store, clock } = server.context;
  const firm = store.firm(owner.user.tenantId!, { id: null, now: clock.now });
  const staffRecord = firm.get("staff", owner.user.id)!;
  store.runInTransaction(() => {
    for (let number = 1; number <= 60; number++) {
      const displayName = `Colleague ${number}`;
      firm.write("staff", { ...staffRecord, id: randomUUID(), email: `${number}@rao.example`, displayName });
    }
  });
  await row(/Colleague 1 /).waitFor();
  // Only rows near the visible ones are rendered.
  expect(await row(/Colleague/).count()).toBeLessThan(50);
  const pdf = await getDocument({ data: new Uint8Array(await page.pdf()) }).promise;
  expect(pdf.numPages).toBeGreaterThan(1);
  const printed: string[] = [];
  for (let number = 1; number <= pdf.numPages; number++) {
    const { items } = await (await pdf.getPage(number)).getTextContent();
    const text = items.map((item) => ("str" in item ? item.str : "")).join("");
    printed.push(...(text.match(/Colleague \d+/g) ?? []));
    expect(text).toContain("Employee Attendance Status Clock In");
    expect(text.includes("Attendance Report")).toBe(number === 1);
  }
  expect(printed).toHaveLength(60);

  await page.getByPlaceholder("Search employee").fill(" LEAGUE 42 ");
  await page.getByLabel("Date").fill("2027-01-07");
  await waitForText("Attendance · 07 Jan 2027");
  await button("Export").click();
  await waitForText("Attendance exported");
  const sheet = await readFile(join(dataFolder, "downloads", "Attendance_2027-01-07.xlsx"));
  const rows = JSON.stringify(await parseSpreadsheet(sheet, "xlsx"));
  expect(rows).toContain("Colleague 42");
  expect(rows).not.toContain("Colleague 41");
  await page.getByPlaceholder("Search employee").fill("nobody");
  await button("Export").click();
  await waitForText("Nothing to export");

  const { page: ownerPage } = await startSignedIn(server, owner.email);
  await ownerPage.getByRole("navigation", { name: "Workspace" }).getByText("Team", { exact: true }).click();
  await ownerPage.getByRole("tab", { name: "Attendance" }).click();
  await ownerPage.getByLabel("Attendance date").fill("2027-01-07");
  await ownerPage.getByLabel("Rows per page").click();
  await ownerPage.getByRole("option", { name: "50" }).click();
  await ownerPage.getByRole("button", { name: "Next page" }).click();
  await ownerPage.getByText("Showing 51–62 out of 62").waitFor();
  // A search returns to the first page, and keeps the number of rows per page.
  await ownerPage.getByPlaceholder("Search…").fill("colleague");
  await ownerPage.getByText("Showing 1–50 out of 60").waitFor();
});
