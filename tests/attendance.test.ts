import { randomUUID } from "node:crypto";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";
import { expect, test } from "vitest";
import { parseSpreadsheet } from "@/main/workbook";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

const HOUR = 3600;
// Tuesday, half past nine in India.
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
const sees = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const row = (name: string | RegExp) => page.getByRole("row", { name });
const figure = (name: string) => page.locator("dl > div", { hasText: name }).locator("dd").innerText();
const log = (date: string, startTime: string, endTime: string) =>
  bina.call("timesheet.create", { date, startTime, endTime, logType: "non_task_linked" });

/** The clocks of the server and of this window go on together. */
async function wait(hours: number) {
  server.advanceClock(hours * HOUR);
  await page.clock.setSystemTime(server.context.clock.now());
}

test("a day begins and ends with a punch, once its time is logged", async () => {
  await button("Punch In").dblclick();
  await sees("Punched in");
  await row(/^BS Bina Shah Present On Time/).waitFor();
  const seconds = () => page.getByText("Seconds").locator("..").innerText();
  const before = await seconds();
  await expect.poll(seconds).not.toBe(before);
  expect(await findBarriers(page)).toEqual([]);

  await wait(8);
  await expect.poll(() => figure("Active time")).toBe("08h 00m");
  await row(/08h:00m/).waitFor();
  await button("Punch Out").click();
  await sees("Log today's timesheet first");
  await log("2027-01-05", "09:30", "18:00");
  await button("Punch Out").click();
  await sees("Punched out");
  expect(await button("Done for today").isDisabled()).toBe(true);
});

test("a night shift is punched out in the morning, and a punch-out forgotten bars no new day", async () => {
  // Ten at night of the next day.
  await wait(28.5);
  await button("Punch In").click();
  await button("Punch Out").waitFor();
  await log("2027-01-06", "22:00", "23:30");
  await wait(8);
  await row(/Bina Shah Absent/).waitFor();
  expect(await figure("Active time")).toBe("08h 00m");
  await button("Punch Out").click();
  await sees("Punched out");

  await button("Punch In").click();
  await button("Punch Out").waitFor();
  await wait(24);
  await button("Punch In").waitFor();
  expect(await figure("Punch in")).toBe("—");
});

test("leave turns as soon as a colleague decides on it, and is withdrawn", async () => {
  const ask = (as: typeof bina.call, startDate: string) =>
    as("leave.create", { leaveType: "casual", startDate, endDate: startDate, days: 1 });
  const own = await ask(bina.call, "2027-01-11");
  await ask(owner.call, "2027-01-12");
  await ask(owner.call, "2027-01-10");
  await ask(owner.call, "2027-01-13");
  await row(/^Bina Shah Casual Full day 11 Jan 2027 Requested/).waitFor();
  await owner.call("leave.approve", { id: own.id });
  await row(/^Bina Shah Casual Full day 11 Jan 2027 Approved/).waitFor();
  await row(/^Asha Rao Casual Full day 12 Jan/)
    .getByRole("button", { name: "Approve" })
    .click();
  await row(/^Asha Rao Casual Full day 12 Jan 2027 Approved/).waitFor();
  // Not "Approve" of the other request: a Space to scroll on would press it.
  await page.locator(":focus:not(button)").waitFor();
  // Whoever goes on by keyboard comes to the next request, not back to the first.
  await page.keyboard.press("Tab");
  await row(/^Asha Rao Casual Full day 13 Jan/)
    .locator(":focus")
    .waitFor();
  await button("Delete leave request").click();
  await button("Delete").click();
  await row(/^Bina Shah Casual/).waitFor({ state: "detached" });
});

test("the roster of sixty people is searched, saved as a workbook and printed over several pages", async () => {
  const { store, clock } = server.context;
  const firm = store.firm(owner.user.tenantId!, { id: null, now: clock.now });
  const like = firm.get("staff", owner.user.id)!;
  store.runInTransaction(() => {
    for (let number = 1; number <= 60; number++) {
      const displayName = `Colleague ${number}`;
      firm.write("staff", { ...like, id: randomUUID(), email: `${number}@rao.example`, displayName });
    }
  });
  await row(/Colleague 1 /).waitFor();
  // Only those near the ones in sight are there.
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
  await sees("Attendance · 07 Jan 2027");
  await button("Export").click();
  await sees("Attendance exported");
  const sheet = await readFile(join(dataFolder, "downloads", "Attendance_2027-01-07.xlsx"));
  const rows = JSON.stringify(await parseSpreadsheet(sheet, "xlsx"));
  expect(rows).toContain("Colleague 42");
  expect(rows).not.toContain("Colleague 41");
  await page.getByPlaceholder("Search employee").fill("nobody");
  await button("Export").click();
  await sees("Nothing to export");

  const { page: admin } = await startSignedIn(server, owner.email);
  await admin.getByRole("navigation", { name: "Workspace" }).getByText("Team", { exact: true }).click();
  await admin.getByRole("tab", { name: "Attendance" }).click();
  await admin.getByLabel("Attendance date").fill("2027-01-07");
  await admin.getByLabel("Rows per page").click();
  await admin.getByRole("option", { name: "50" }).click();
  await admin.getByRole("button", { name: "Next page" }).click();
  await admin.getByText("Showing 51–62 out of 62").waitFor();
  // What is found begins at the first page, which is as long as was chosen.
  await admin.getByPlaceholder("Search…").fill("colleague");
  await admin.getByText("Showing 1–50 out of 60").waitFor();
});
