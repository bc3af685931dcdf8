import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";
import { signIn, signOut } from "./signIn";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const { id: clientId } = await owner.client("Silk House");
const { id: taskId } = await owner.call("tasks.create", {
  clientId,
  name: "Stock audit",
  startDate: "2027-01-01",
});
await bina.call("timesheet.create", {
  date: "2027-01-05",
  startTime: "09:00",
  endTime: "10:30",
  logType: "task_linked",
  taskId,
});

const { page } = await startSignedIn(server, owner.email);
// A Tuesday.
await page.clock.setFixedTime("2027-01-05T10:30:00+05:30");
await page.getByRole("tab", { name: "Attendance" }).click();
await page.getByRole("tab", { name: "Timesheet" }).click();

const dialog = page.getByRole("dialog");
const button = (name: string) => page.getByRole("button", { name, exact: true });
const dialogField = (name: string) => dialog.getByLabel(name);
const getTimes = async () => [
  await dialogField("Start Time").inputValue(),
  await dialogField("End Time").inputValue(),
];
const getLoggedHours = () =>
  page
    .getByText("Logged", { exact: true })
    .locator("..")
    .evaluate((card) => card.textContent);
/** Returns the middle of a quarter of an hour in a day's column. */
async function getSlotPosition(day: string, hour: number) {
  const column = (await page.getByRole("button", { name: `Log time on ${day}` }).boundingBox())!;
  return { x: column.x + column.width / 2, y: column.y + hour * 80 + 10 };
}
async function selectTime(day: string, from: number, to: number) {
  const [start, end] = [await getSlotPosition(day, from), await getSlotPosition(day, to)];
  await page.mouse.move(start.x, start.y);
  await page.mouse.down();
  // The pointer moves over the next day's column. The selection stays on its own day.
  await page.mouse.move(end.x + 200, end.y, { steps: 4 });
  await page.mouse.up();
}

test("users log time by dragging, but not for a time with another entry, and not for a future day", async () => {
  await page.getByRole("heading", { name: "Jan 4 – Jan 10, 2027" }).waitFor();
  await selectTime("05 Jan 2027", 10, 10.75);
  expect([await dialogField("Date").inputValue(), ...(await getTimes())]).toEqual([
    "2027-01-05",
    "10:00",
    "11:00",
  ]);
  await dialogField("Client").click();
  await page.getByRole("option", { name: "Silk House" }).click();
  await dialog.getByRole("combobox", { name: "Task", exact: true }).click();
  await page.getByRole("option", { name: "Stock audit" }).click();
  await button("Save Entry").click();
  await page.getByText("10:00 AM – 11:00 AM").waitFor();
  await expect.poll(getLoggedHours).toContain("1h 00m");
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await selectTime("05 Jan 2027", 11.25, 11);
  expect(await getTimes()).toEqual(["11:00", "11:30"]);
  await dialogField("Start Time").fill("10:30");
  await dialog.getByText("Overlaps your 10:00–11:00 entry").waitFor();
  expect(await button("Save Entry").isDisabled()).toBe(true);
  await dialogField("Start Time").fill("11:00");
  await dialogField("Date").fill("2027-01-06");
  await dialog.getByText("Future dates can't be logged").waitFor();
  await button("Cancel").click();
  expect(await page.getByRole("cell", { name: "Future dates can't be logged" }).count()).toBe(5);
});

test("a click near the edge of the visible area selects a quarter of an hour", async () => {
  const scrollArea = (await page.locator("[data-time-table]").boundingBox())!;
  const { x } = await getSlotPosition("04 Jan 2027", 0);
  await page.mouse.click(x, scrollArea.y + scrollArea.height - 20, { delay: 60 });
  const [start, end] = (await getTimes()).map((time) => Date.parse(`2027-01-04T${time}Z`));
  expect(end - start).toBe(15 * 60 * 1000);
  await page.keyboard.press("Escape");
});

test("users can select time with the keyboard", async () => {
  await page.getByRole("button", { name: "Log time on 04 Jan 2027" }).focus();
  for (const key of ["ArrowDown", "ArrowDown", "Shift+ArrowDown", "Enter"]) await page.keyboard.press(key);
  expect(await getTimes()).toEqual(["10:45", "11:15"]);
  await page.keyboard.press("Escape");
});

test("an entry can be changed from a task to other work, and deleted", async () => {
  await button("Edit timesheet entry 10:00–11:00").click();
  await dialogField("Timesheet Log Type").click();
  await page.getByRole("option", { name: "Non Task Linked Time" }).click();
  await dialogField("Name").fill("  ");
  expect(await button("Save Changes").isDisabled()).toBe(true);
  await dialogField("Name").fill(" Training ");
  await button("Save Changes").click();
  await dialog.waitFor({ state: "detached" });
  const day = { from: "2027-01-05", to: "2027-01-05" };
  const { items } = await owner.call("timesheet.list", day);
  expect(items).toMatchObject([{ taskId: null, name: "Training", clientId }]);

  await button("Edit timesheet entry 10:00–11:00").click();
  await button("Delete").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await page.getByText("Timesheet entry deleted").waitFor();
  await expect.poll(getLoggedHours).toContain("0h 00m");
});

test("the team view shows all staff members, including former ones who worked on that day", async () => {
  const chetan = await server.hire(owner.user, "Manager", "Chetan Das");
  const timesheetEntry = { date: "2027-01-05", startTime: "09:00", endTime: "10:00", name: "Last stocktake" };
  await chetan.call("timesheet.create", { ...timesheetEntry, logType: "non_task_linked" });
  await owner.call("team.delete", { id: chetan.user.id });
  await page.getByText("Team view").click();
  await page.getByText("Stock audit").waitFor();
  expect(await page.getByRole("columnheader").allInnerTexts()).toEqual([
    "AR\nAsha Rao",
    "BS\nBina Shah",
    "CD\nChetan Das",
  ]);
  await page.getByText("Last stocktake").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await page.getByLabel("Filter by user").click();
  await page.getByRole("option", { name: "Asha Rao" }).click();
  await expect.poll(() => page.getByRole("columnheader").count()).toBe(1);
});

test("users can log time for a client that they only see through a task", async () => {
  const accessSettings = { clientAccessRestriction: "assigned" };
  await owner.call("settings.set", { key: "access_controls", scope: "tenant", value: accessSettings });
  const assigneeIds = [bina.user.id];
  await owner.call("tasks.create", { clientId, name: "Valuation", startDate: "2027-01-01", assigneeIds });
  expect((await bina.call("clients.list", {})).items).toEqual([]);
  await signOut(page);
  await signIn(page, server, bina.email);
  await page.getByRole("tab", { name: "Attendance" }).click();
  await page.getByRole("tab", { name: "Timesheet" }).click();
  await selectTime("05 Jan 2027", 12, 12.75);
  await dialogField("Client").click();
  await page.getByRole("option", { name: "Silk House" }).click();
  await button("Save Entry").click();
  await page.getByText("12:00 PM – 1:00 PM").waitFor();
});
