import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const { id: clientId } = await owner.client("Silk House");
const add = (name: string, targetDate: string | undefined, people = {}) =>
  owner.call("tasks.create", { clientId, name, startDate: "2026-08-01", targetDate, ...people });
await add("Stock audit", "2026-08-10", { assigneeIds: [owner.user.id, bina.user.id] });
await add("Reply to a notice", "2026-08-10", { assigneeIds: [owner.user.id], reviewerIds: [bina.user.id] });
const bank = await add("Bank audit", "2026-08-10");
await owner.call("tasks.updateStatus", { id: bank.id, status: "Completed" });
await add("Net worth certificate", "2026-09-01", { assigneeIds: [bina.user.id] });
await add("Some day", undefined);
// Her tasks are still to be found.
await owner.call("team.deactivate", { id: bina.user.id });

const { page } = await startSignedIn(server, owner.email);
await page.clock.setFixedTime("2026-08-10T06:00:00Z");
await page.getByRole("button", { name: "Calendar", exact: true }).click();

const tenth = page
  .getByRole("listitem")
  .filter({ has: page.locator('[datetime="2026-08-10"]') })
  .last();
const tasks = page.getByRole("main").getByRole("button", { name: /audit|notice|certificate|Some day/ });
const filters = page.getByRole("complementary").getByRole("button", { name: /Events|Scheduled|Completed/ });
const choosePerson = async (name: string) => {
  await page.getByLabel("Filter by user").click();
  await page.getByRole("option", { name }).click();
};

test("a day shows two of its tasks until it is unfolded, and a filter leaves the counts alone", async () => {
  await tenth.getByRole("button", { name: "+1 more" }).click();
  expect(await tasks.count()).toBe(3);
  expect(await findBarriers(page)).toEqual([]);
  await tenth.getByRole("button", { name: "Show less" }).click();
  expect(await tasks.count()).toBe(2);

  await filters.nth(1).click();
  await expect.poll(() => tenth.innerText()).not.toContain("more");
  expect(await tasks.allInnerTexts()).toEqual(["Stock audit\nPending", "Reply to a notice\nPending"]);
  expect(await filters.allInnerTexts()).toEqual(["All Events\n3", "Scheduled\n2", "Completed\n1"]);
  await filters.nth(1).click();
  await tenth.getByText("+1 more").waitFor();
});

test("one person's tasks are those that he works on, in the list too, which leads to each", async () => {
  await page.getByText("List View").click();
  await choosePerson("Asha Rao (Me)");
  await expect.poll(() => tasks.count()).toBe(2);
  await choosePerson("Bina Shah");
  await expect.poll(() => tasks.count()).toBe(1);
  await page.getByRole("button", { name: "Next month" }).last().click();
  await page.getByText("Silk House · Sep 1").waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await page.getByRole("button", { name: "Next month" }).first().click();
  await page.getByText("No tasks scheduled this month.").waitFor();
  await page.getByRole("button", { name: "Today" }).click();
  await tasks.click();
  await page.getByRole("heading", { name: "Stock audit" }).waitFor();
});
