import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";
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
const field = (name: string) => dialog.getByLabel(name);
const times = async () => [await field("Start Time").inputValue(), await field("End Time").inputValue()];
const logged = () =>
  page
    .getByText("Logged", { exact: true })
    .locator("..")
    .evaluate((card) => card.textContent);
/** The middle of a quarter of an hour on a day's column, which may be dragged over. */
async function placeOf(day: string, hour: number) {
  const column = (await page.getByRole("button", { name: `Log time on ${day}` }).boundingBox())!;
  return { x: column.x + column.width / 2, y: column.y + hour * 80 + 10 };
}
async function drag(day: string, from: number, to: number) {
  const [start, end] = [await placeOf(day, from), await placeOf(day, to)];
  await page.mouse.move(start.x, start.y);
  await page.mouse.down();
  // Over the next day's column, where it stays on its own.
  await page.mouse.move(end.x + 200, end.y, { steps: 4 });
  await page.mouse.up();
}

test("time is logged by dragging over it, once, and never ahead", async () => {
  await page.getByRole("heading", { name: "Jan 4 – Jan 10, 2027" }).waitFor();
  await drag("05 Jan 2027", 10, 10.75);
  expect([await field("Date").inputValue(), ...(await times())]).toEqual(["2027-01-05", "10:00", "11:00"]);
  await field("Client").click();
  await page.getByRole("option", { name: "Silk House" }).click();
  await dialog.getByRole("combobox", { name: "Task", exact: true }).click();
  await page.getByRole("option", { name: "Stock audit" }).click();
  await button("Save Entry").click();
  await page.getByText("10:00 AM – 11:00 AM").waitFor();
  await expect.poll(logged).toContain("1h 00m");
  expect(await findBarriers(page)).toEqual([]);

  await drag("05 Jan 2027", 11.25, 11);
  expect(await times()).toEqual(["11:00", "11:30"]);
  await field("Start Time").fill("10:30");
  await dialog.getByText("Overlaps your 10:00–11:00 entry").waitFor();
  expect(await button("Save Entry").isDisabled()).toBe(true);
  await field("Start Time").fill("11:00");
  await field("Date").fill("2027-01-06");
  await dialog.getByText("Future dates can't be logged").waitFor();
  await button("Cancel").click();
  expect(await page.getByRole("cell", { name: "Future dates can't be logged" }).count()).toBe(5);
});

test("a click at the edge of the view selects a quarter of an hour", async () => {
  const view = (await page.locator("[data-time-table]").boundingBox())!;
  const { x } = await placeOf("04 Jan 2027", 0);
  await page.mouse.click(x, view.y + view.height - 20, { delay: 60 });
  const [start, end] = (await times()).map((time) => Date.parse(`2027-01-04T${time}Z`));
  expect(end - start).toBe(15 * 60 * 1000);
  await page.keyboard.press("Escape");
});

test("the keys select time as well", async () => {
  await page.getByRole("button", { name: "Log time on 04 Jan 2027" }).focus();
  for (const key of ["ArrowDown", "ArrowDown", "Shift+ArrowDown", "Enter"]) await page.keyboard.press(key);
  expect(await times()).toEqual(["10:45", "11:15"]);
  await page.keyboard.press("Escape");
});

test("an entry becomes time for something else, and is deleted", async () => {
  await button("Edit timesheet entry 10:00–11:00").click();
  await field("Timesheet Log Type").click();
  await page.getByRole("option", { name: "Non Task Linked Time" }).click();
  await field("Name").fill("  ");
  expect(await button("Save Changes").isDisabled()).toBe(true);
  await field("Name").fill(" Training ");
  await button("Save Changes").click();
  await dialog.waitFor({ state: "detached" });
  const day = { from: "2027-01-05", to: "2027-01-05" };
  const { items } = await owner.call("timesheet.list", day);
  expect(items).toMatchObject([{ taskId: null, name: "Training", clientId }]);

  await button("Edit timesheet entry 10:00–11:00").click();
  await button("Delete").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await page.getByText("Timesheet entry deleted").waitFor();
  await expect.poll(logged).toContain("0h 00m");
});

test("the team's day has a column for each member, and for who worked then and has left", async () => {
  const chetan = await server.hire(owner.user, "Manager", "Chetan Das");
  const hour = { date: "2027-01-05", startTime: "09:00", endTime: "10:00", name: "Last stocktake" };
  await chetan.call("timesheet.create", { ...hour, logType: "non_task_linked" });
  await owner.call("team.delete", { id: chetan.user.id });
  await page.getByText("Team view").click();
  await page.getByText("Stock audit").waitFor();
  expect(await page.getByRole("columnheader").allInnerTexts()).toEqual([
    "AR\nAsha Rao",
    "BS\nBina Shah",
    "CD\nChetan Das",
  ]);
  await page.getByText("Last stocktake").waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await page.getByLabel("Filter by user").click();
  await page.getByRole("option", { name: "Asha Rao" }).click();
  await expect.poll(() => page.getByRole("columnheader").count()).toBe(1);
});

test("whoever sees only his own clients logs time on his tasks for others as well", async () => {
  const value = { clientAccessRestriction: "assigned" };
  await owner.call("settings.set", { key: "access_controls", scope: "tenant", value });
  const assigneeIds = [bina.user.id];
  await owner.call("tasks.create", { clientId, name: "Valuation", startDate: "2027-01-01", assigneeIds });
  expect((await bina.call("clients.list", {})).items).toEqual([]);
  await signOut(page);
  await signIn(page, server, bina.email);
  await page.getByRole("tab", { name: "Attendance" }).click();
  await page.getByRole("tab", { name: "Timesheet" }).click();
  await drag("05 Jan 2027", 12, 12.75);
  await field("Client").click();
  await page.getByRole("option", { name: "Silk House" }).click();
  await button("Save Entry").click();
  await page.getByText("12:00 PM – 1:00 PM").waitFor();
});
