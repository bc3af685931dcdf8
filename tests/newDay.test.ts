import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { startApp } from "./app";
import { signIn } from "./signIn";

const HOUR = 3600;
const LAST_EVENING = "2027-03-31T12:30:00Z";
const server = await startTestServer({ accessTokenSeconds: 30 * 24 * HOUR });
server.advanceClock((Date.parse(LAST_EVENING) - Date.parse(server.context.clock.now())) / 1000);
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { id: clientId } = await owner.client("Silk House");
const taskFields = { clientId, name: "Stock audit", startDate: "2027-03-01" };
await owner.call("tasks.create", { ...taskFields, targetDate: "2027-03-31" });
const { id: taskId } = await owner.call("tasks.create", { ...taskFields, targetDate: "2027-04-01" });

async function openWindow(timeZone: string): Promise<Page> {
  const { page } = await startApp({ env: { KAVLO_API_URL: server.address, TZ: timeZone } });
  await signIn(page, server, owner.email);
  await page.clock.install({ time: server.context.clock.now() });
  return page;
}
const page = await openWindow("Asia/Kolkata");

const button = (name: string, on = page) => on.getByRole("button", { name, exact: true }).first();
const tab = (name: string, on = page) => on.getByRole("tab", { name, exact: true });

/** Advances the clocks of the server and the page, or sets them back. The page's timers also run for a second. */
async function advanceClocks(hours: number, on = page) {
  server.advanceClock(hours * HOUR);
  await on.clock.setSystemTime(server.context.clock.now());
  await on.clock.runFor(1000);
}

/** Waits until the screen doesn't change any more, and returns all its text, including the values of fields. */
async function readScreen(): Promise<string> {
  const read = () =>
    page
      .getByRole("main")
      .evaluate((main) =>
        [main.textContent, ...[...main.querySelectorAll("input")].map(({ value }) => value)].join("\n"),
      );
  let last = "";
  await expect
    .poll(
      async () => {
        const before = last;
        last = await read();
        return last === before && !last.includes("Loading");
      },
      { interval: 200 },
    )
    .toBe(true);
  return last;
}

test.each([
  ["the summary of tasks", "Task", () => {}],
  ["the calendar", "Calendar", () => {}],
  ["the team's attendance", "Team", () => tab("Attendance").click()],
  ["the sprint planner", "Sprints", () => {}],
  ["the invoices of a year", "Invoices", () => {}],
  ["a new invoice without input", "Invoices", () => button("Add").click()],
])("%s is up to date in the morning if it was left open overnight", async (_screen, module, openPart) => {
  const open = async () => {
    await button(module).click();
    await openPart();
    return readScreen();
  };
  const inTheEvening = await open();
  await advanceClocks(15.5);
  await expect.poll(readScreen).not.toBe(inTheEvening);
  const inTheMorning = await readScreen();
  await button("Home").click();
  expect(await open()).toBe(inTheMorning);
  await advanceClocks(-15.5);
});

test("a client that is added after midnight counts for the new day and month", async () => {
  await advanceClocks(6.5);
  await owner.client("Night Mill");
  await button("Clients").click();
  await page.getByRole("row", { name: /Night Mill.*01 Apr 2027/ }).waitFor();
  await button("1 Added this month").waitFor();
  await advanceClocks(-6.5);
});

test("a new invoice keeps its date while it is open, and gets today's date when the user returns to it", async () => {
  const date = () => page.getByLabel("Invoice Date").inputValue();
  await button("Invoices").click();
  await button("Add").click();
  await page.getByLabel("Note").fill("Thank you");
  await page.getByLabel("Due Date").fill("2027-04-15");
  await advanceClocks(15.5);
  await readScreen();
  expect(await date()).toBe("2027-03-31");
  await button("Home").click();
  await button("Invoices").click();
  await button("Add").click();
  await expect.poll(date).toBe("2027-04-01");
  expect(await page.getByLabel("Due Date").inputValue()).toBe("2027-04-15");
  expect(await page.getByLabel("Note").inputValue()).toBe("Thank you");
});

test("in New York, punches and logged time are shown in India's time", async () => {
  const newYorkPage = await openWindow("America/New_York");
  const waitForText = (text: string) => newYorkPage.getByText(text, { exact: true }).first().waitFor();
  await button("Punch In", newYorkPage).click();
  await waitForText("09:30 am");
  await button("Regularise…", newYorkPage).click();
  await newYorkPage.getByLabel("Correct Clock In").fill("09:15");
  await newYorkPage.getByLabel("Reason").fill("Stood in the lift");
  await button("Submit Request", newYorkPage).click();
  await waitForText("Regularization requested");
  await owner.call("timesheet.startTimer", { taskId });
  await advanceClocks(1, newYorkPage);
  await owner.call("timesheet.stopTimer", { taskId });
  await tab("Timesheet", newYorkPage).click();
  await waitForText("In · 9:30 AM");
  await waitForText("9:30 AM – 10:30 AM");
  await button("Team", newYorkPage).click();
  await tab("Attendance", newYorkPage).click();
  await tab("Regularization", newYorkPage).click();
  await waitForText("09:15 am");
});
