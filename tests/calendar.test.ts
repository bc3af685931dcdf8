import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const { id: clientId } = await owner.client("Silk House");
const createTask = (name: string, targetDate: string | undefined, people = {}) =>
  owner.call("tasks.create", { clientId, name, startDate: "2026-08-01", targetDate, ...people });
await createTask("Stock audit", "2026-08-10", { assigneeIds: [owner.user.id, bina.user.id] });
await createTask("Reply to a notice", "2026-08-10", {
  assigneeIds: [owner.user.id],
  reviewerIds: [bina.user.id],
});
const bankAudit = await createTask("Bank audit", "2026-08-10");
await owner.call("tasks.updateStatus", { id: bankAudit.id, status: "Completed" });
await createTask("Net worth certificate", "2026-09-01", { assigneeIds: [bina.user.id] });
await createTask("Some day", undefined);
// The calendar can still be filtered by a former staff member.
await owner.call("team.deactivate", { id: bina.user.id });

const { page } = await startSignedIn(server, owner.email);
await page.clock.setFixedTime("2026-08-10T06:00:00Z");
await page.getByRole("button", { name: "Calendar", exact: true }).click();

const tenthOfAugust = page
  .getByRole("listitem")
  .filter({ has: page.locator('[datetime="2026-08-10"]') })
  .last();
const tasks = page.getByRole("main").getByRole("button", { name: /audit|notice|certificate|Some day/ });
const filters = page.getByRole("complementary").getByRole("button", { name: /Events|Scheduled|Completed/ });
const selectUser = async (name: string) => {
  await page.getByLabel("Filter by user").click();
  await page.getByRole("option", { name }).click();
};

test("a day shows two tasks until it is expanded, and a filter doesn't change the counts", async () => {
  await tenthOfAugust.getByRole("button", { name: "+1 more" }).click();
  expect(await tasks.count()).toBe(3);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await tenthOfAugust.getByRole("button", { name: "Show less" }).click();
  expect(await tasks.count()).toBe(2);

  await filters.nth(1).click();
  await expect.poll(() => tenthOfAugust.innerText()).not.toContain("more");
  expect(await tasks.allInnerTexts()).toEqual(["Stock audit\nPending", "Reply to a notice\nPending"]);
  expect(await filters.allInnerTexts()).toEqual(["All Events\n3", "Scheduled\n2", "Completed\n1"]);
  await filters.nth(1).click();
  await tenthOfAugust.getByText("+1 more").waitFor();
});

test("the user filter shows only tasks that are assigned to this user, and the list opens a task", async () => {
  await page.getByText("List View").click();
  await selectUser("Asha Rao (Me)");
  await expect.poll(() => tasks.count()).toBe(2);
  await selectUser("Bina Shah");
  await expect.poll(() => tasks.count()).toBe(1);
  await page.getByRole("button", { name: "Next month" }).last().click();
  await page.getByText("Silk House · Sep 1").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await page.getByRole("button", { name: "Next month" }).first().click();
  await page.getByText("No tasks scheduled this month.").waitFor();
  await page.getByRole("button", { name: "Today" }).click();
  await tasks.click();
  await page.getByRole("heading", { name: "Stock audit" }).waitFor();
});
