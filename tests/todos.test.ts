import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const carl = await server.hire(owner.user, "Employee", "Carl Dias");
await owner.client("Silk House");
const { page } = await startSignedIn(server, owner.email);
const { page: binaPage } = await startSignedIn(server, bina.email);
for (const openPage of [page, binaPage]) {
  await openPage.clock.setFixedTime("2026-08-04T06:00:00Z");
  await openPage.getByRole("button", { name: "To-Do", exact: true }).click();
  await openPage.getByText("Ready to Tackle Your Day?").waitFor();
}

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const todoRows = (page: Page) => page.getByRole("table").getByRole("row");
const selectOption = async (label: string, option: string) => {
  await page.getByLabel(label, { exact: true }).click();
  await page.getByRole("option", { name: option }).click();
};

test("only assignees see a to-do of another user, and completing it completes it for all", async () => {
  await button(page, "Add To-Do").first().click();
  const dialog = page.getByRole("dialog");
  await dialog.getByLabel("To-Do Title").fill("  ");
  await button(page, "Add To-Do").click();
  await page.getByText("Title is required").waitFor();
  await dialog.getByLabel("To-Do Title").fill("Call about the refund");
  await dialog.getByLabel("Due Date").fill("2026-08-10");
  await selectOption("Priority", "High");
  await dialog.getByLabel("Tag").fill("gst");
  await selectOption("Client", "Silk House");
  await button(page, "Carl Dias").click();
  // The dialog is opened again after the selected assignee was deleted.
  await button(page, "Cancel").click();
  await owner.call("team.delete", { id: carl.user.id });
  await button(page, "Add To-Do").first().click();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button(page, "Carl Dias").waitFor({ state: "detached" });
  await button(page, "Add To-Do").click();
  await page.getByText("To-do created").waitFor();
  expect(await todoRows(page).innerText()).toBe("Call about the refund\n10 Aug 2026\nSilk House\ngst\nhigh");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  const [{ id }] = (await owner.call("todos.list", {})).items;
  expect((await bina.call("todos.list", {})).items).toEqual([]);

  await owner.call("todos.update", { id, assigneeIds: [bina.user.id] });
  // A click on the title doesn't complete the to-do.
  await binaPage.getByText("Call about the refund").click();
  await binaPage.getByRole("checkbox").click();
  await binaPage.getByText("To-do completed").waitFor();
  await page.getByText("Ready to Tackle Your Day?").waitFor();
  await page.getByRole("button", { name: "Completed" }).click();
  await todoRows(page).waitFor();
  expect(await page.getByRole("checkbox").isDisabled()).toBe(true);
  const listButtons = await page
    .getByRole("navigation", { name: "To-do lists" })
    .getByRole("button")
    .allInnerTexts();
  expect(listButtons.slice(0, 4)).toEqual([
    "My To-Do\n0",
    "Important\n0",
    "Recurring Master\n0",
    "Completed\n1",
  ]);
  await button(page, "Delete Call about the refund").click();
  await page.getByText("To-do deleted").waitFor();
  await page.getByText("Ready to Tackle Your Day?").waitFor();
});

test("completing a recurring to-do creates the next one, and the focus moves to the next row", async () => {
  await page.getByRole("button", { name: "My To-Do" }).click();
  await button(page, "Add tag").click();
  await page.keyboard.type("office");
  await page.getByLabel("To-Do Title").fill("Pay the rent");
  await page.getByLabel("Due Date").fill("2026-08-31");
  await page.getByLabel("Enable recurrence").click();
  await page.getByText("(31 Aug 2026)").waitFor();
  await page.getByText("After N").click();
  await page.getByLabel("Total number of to-dos").fill("");
  await page.getByLabel("Total number of to-dos").blur();
  expect(await page.getByLabel("Total number of to-dos").inputValue()).toBe("1");
  await page.getByLabel("Total number of to-dos").fill("2");
  await button(page, "Add To-Do").click();
  await todoRows(page).getByText("Recurring").waitFor();
  await owner.call("todos.create", { title: "Order letterheads", dueDate: "2026-09-15", tag: "paper" });
  await page.getByText("Order letterheads").waitFor();

  await page.getByRole("checkbox", { name: "Pay the rent" }).focus();
  await page.keyboard.press("Space");
  await page.getByText("30 Sept 2026").waitFor();
  // The row gets the focus and not its checkbox, because another Space would complete that to-do too.
  const nextRow = todoRows(page).filter({ hasText: "Order letterheads" });
  await expect.poll(() => nextRow.evaluate((row) => row === document.activeElement)).toBe(true);
  await page.getByLabel("Search to-dos").fill("rental");
  await page.getByText("Ready to Tackle Your Day?").waitFor();
  await page.getByLabel("Search to-dos").clear();
  await button(page, "office").click();
  await expect.poll(() => todoRows(page).count()).toBe(1);
  // The recurrence ends after two to-dos.
  await page.getByRole("checkbox").click();
  await expect.poll(() => page.getByRole("checkbox").count()).toBe(1);
  await page.getByText("Order letterheads").waitFor();
});
