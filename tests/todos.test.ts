import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const carl = await server.hire(owner.user, "Employee", "Carl Dias");
await owner.client("Silk House");
const { page } = await startSignedIn(server, owner.email);
const { page: colleague } = await startSignedIn(server, bina.email);
for (const each of [page, colleague]) {
  await each.clock.setFixedTime("2026-08-04T06:00:00Z");
  await each.getByRole("button", { name: "To-Do", exact: true }).click();
  await each.getByText("Ready to Tackle Your Day?").waitFor();
}

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const rows = (page: Page) => page.getByRole("table").getByRole("row");
const choose = async (label: string, option: string) => {
  await page.getByLabel(label, { exact: true }).click();
  await page.getByRole("option", { name: option }).click();
};

test("a new to-do reaches who is on it, and nobody else, and is there for all until it is ticked", async () => {
  await button(page, "Add To-Do").first().click();
  const dialog = page.getByRole("dialog");
  await dialog.getByLabel("To-Do Title").fill("  ");
  await button(page, "Add To-Do").click();
  await page.getByText("Title is required").waitFor();
  await dialog.getByLabel("To-Do Title").fill("Call about the refund");
  await dialog.getByLabel("Due Date").fill("2026-08-10");
  await choose("Priority", "High");
  await dialog.getByLabel("Tag").fill("gst");
  await choose("Client", "Silk House");
  await button(page, "Carl Dias").click();
  // Put aside and taken up again, when who was chosen has left.
  await button(page, "Cancel").click();
  await owner.call("team.delete", { id: carl.user.id });
  await button(page, "Add To-Do").first().click();
  expect(await findBarriers(page)).toEqual([]);
  await button(page, "Carl Dias").waitFor({ state: "detached" });
  await button(page, "Add To-Do").click();
  await page.getByText("To-do created").waitFor();
  expect(await rows(page).innerText()).toBe("Call about the refund\n10 Aug 2026\nSilk House\ngst\nhigh");
  expect(await findBarriers(page)).toEqual([]);
  const [{ id }] = (await owner.call("todos.list", {})).items;
  expect((await bina.call("todos.list", {})).items).toEqual([]);

  await owner.call("todos.update", { id, assigneeIds: [bina.user.id] });
  // Its title doesn't tick it.
  await colleague.getByText("Call about the refund").click();
  await colleague.getByRole("checkbox").click();
  await colleague.getByText("To-do completed").waitFor();
  await page.getByText("Ready to Tackle Your Day?").waitFor();
  await page.getByRole("button", { name: "Completed" }).click();
  await rows(page).waitFor();
  expect(await page.getByRole("checkbox").isDisabled()).toBe(true);
  const lists = await page
    .getByRole("navigation", { name: "To-do lists" })
    .getByRole("button")
    .allInnerTexts();
  expect(lists.slice(0, 4)).toEqual(["My To-Do\n0", "Important\n0", "Recurring Master\n0", "Completed\n1"]);
  await button(page, "Delete Call about the refund").click();
  await page.getByText("To-do deleted").waitFor();
  await page.getByText("Ready to Tackle Your Day?").waitFor();
});

test("a repeated to-do comes back when it is ticked, and the next in line gets the focus", async () => {
  await page.getByRole("button", { name: "My To-Do" }).click();
  await button(page, "Add tag").click();
  await page.keyboard.type("office");
  await page.getByLabel("To-Do Title").fill("Pay the rent");
  await page.getByLabel("Due Date").fill("2026-08-31");
  await page.getByLabel("Enable recurrence").click();
  await page.getByText("(31 Aug 2026)").waitFor();
  await page.getByText("After N").click();
  await page.getByLabel("How many in all").fill("");
  await page.getByLabel("How many in all").blur();
  expect(await page.getByLabel("How many in all").inputValue()).toBe("1");
  await page.getByLabel("How many in all").fill("2");
  await button(page, "Add To-Do").click();
  await rows(page).getByText("Recurring").waitFor();
  await owner.call("todos.create", { title: "Order letterheads", dueDate: "2026-09-15", tag: "paper" });
  await page.getByText("Order letterheads").waitFor();

  await page.getByRole("checkbox", { name: "Pay the rent" }).focus();
  await page.keyboard.press("Space");
  await page.getByText("30 Sept 2026").waitFor();
  // The row, not its box: one more Space would tick that.
  const next = rows(page).filter({ hasText: "Order letterheads" });
  await expect.poll(() => next.evaluate((row) => row === document.activeElement)).toBe(true);
  await page.getByLabel("Search to-dos").fill("rental");
  await page.getByText("Ready to Tackle Your Day?").waitFor();
  await page.getByLabel("Search to-dos").clear();
  await button(page, "office").click();
  await expect.poll(() => rows(page).count()).toBe(1);
  // The second was the last.
  await page.getByRole("checkbox").click();
  await expect.poll(() => page.getByRole("checkbox").count()).toBe(1);
  await page.getByText("Order letterheads").waitFor();
});
