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
const audit = { clientId, name: "Stock audit", startDate: "2027-03-01" };
await owner.call("tasks.create", { ...audit, targetDate: "2027-03-31" });
const { id: taskId } = await owner.call("tasks.create", { ...audit, targetDate: "2027-04-01" });

async function openWindow(timeZone: string): Promise<Page> {
  const { page } = await startApp({ env: { KAVLO_API_URL: server.address, TZ: timeZone } });
  await signIn(page, server, owner.email);
  await page.clock.install({ time: server.context.clock.now() });
  return page;
}
const page = await openWindow("Asia/Kolkata");

const button = (name: string, on = page) => on.getByRole("button", { name, exact: true }).first();
const tab = (name: string, on = page) => on.getByRole("tab", { name, exact: true });

/** The clocks of the server and of the page go on together, or back, and the page looks at its own. */
async function wait(hours: number, on = page) {
  server.advanceClock(hours * HOUR);
  await on.clock.setSystemTime(server.context.clock.now());
  await on.clock.runFor(1000);
}

/** All that the screen says, also in its fields, once nothing comes any more. */
async function shown(): Promise<string> {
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
  ["the plan of a day", "Sprints", () => {}],
  ["the invoices of a year", "Invoices", () => {}],
  ["an untouched invoice", "Invoices", () => button("Add").click()],
])("%s is in the morning what it would be if it were opened then", async (_what, module, goOn) => {
  const open = async () => {
    await button(module).click();
    await goOn();
    return shown();
  };
  const inTheEvening = await open();
  await wait(15.5);
  await expect.poll(shown).not.toBe(inTheEvening);
  const inTheMorning = await shown();
  await button("Home").click();
  expect(await open()).toBe(inTheMorning);
  await wait(-15.5);
});

test("a client taken in after midnight counts for the new day and month", async () => {
  await wait(6.5);
  await owner.client("Night Mill");
  await button("Clients").click();
  await page.getByRole("row", { name: /Night Mill.*01 Apr 2027/ }).waitFor();
  await button("1 Added this month").waitFor();
  await wait(-6.5);
});

test("an invoice keeps its date while somebody writes it, and takes today's when he comes back to it", async () => {
  const date = () => page.getByLabel("Invoice Date").inputValue();
  await button("Invoices").click();
  await button("Add").click();
  await page.getByLabel("Note").fill("Thank you");
  await page.getByLabel("Due Date").fill("2027-04-15");
  await wait(15.5);
  await shown();
  expect(await date()).toBe("2027-03-31");
  await button("Home").click();
  await button("Invoices").click();
  await button("Add").click();
  await expect.poll(date).toBe("2027-04-01");
  expect(await page.getByLabel("Due Date").inputValue()).toBe("2027-04-15");
  expect(await page.getByLabel("Note").inputValue()).toBe("Thank you");
});

test("in New York, punches and logged time stand where they do in India", async () => {
  const abroad = await openWindow("America/New_York");
  const sees = (text: string) => abroad.getByText(text, { exact: true }).first().waitFor();
  await button("Punch In", abroad).click();
  await sees("09:30 am");
  await button("Regularise…", abroad).click();
  await abroad.getByLabel("Correct Clock In").fill("09:15");
  await abroad.getByLabel("Reason").fill("Stood in the lift");
  await button("Submit Request", abroad).click();
  await sees("Regularization requested");
  await owner.call("timesheet.startTimer", { taskId });
  await wait(1, abroad);
  await owner.call("timesheet.stopTimer", { taskId });
  await tab("Timesheet", abroad).click();
  await sees("In · 9:30 AM");
  await sees("9:30 AM – 10:30 AM");
  await button("Team", abroad).click();
  await tab("Attendance", abroad).click();
  await tab("Regularization", abroad).click();
  await sees("09:15 am");
});
