import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const { call } = owner;
const { id: silkId } = await owner.client("Silk House");
const { id: millId } = await owner.client("Cotton Mill");
const gstService = await call("services.create", { name: "GSTR-3B", category: "GST", frequency: "Monthly" });
const auditService = await call("services.create", {
  name: "Stock audit",
  category: "Audit",
  frequency: "-",
});

const addTask = (
  clientId: string,
  name: string,
  targetDate: string,
  fields: Partial<Input<"tasks.create">> = {},
) => call("tasks.create", { clientId, name, startDate: "2026-08-01", targetDate, ...fields });
await addTask(silkId, "Reply to notice", "2026-08-14", { assigneeIds: [bina.user.id] });
const completedTask = await addTask(silkId, "Late fee", "2026-08-31", { serviceId: gstService.id });
await addTask(millId, "Stock of yarn", "2026-08-07", {
  serviceId: auditService.id,
  assigneeIds: [owner.user.id],
});
await addTask(silkId, "Next month's books", "2026-09-01", { serviceId: gstService.id });
await call("tasks.updateBilling", { id: completedTask.id, paymentStatus: "Paid" });
await call("tasks.updateStatus", { id: completedTask.id, status: "Completed" });

async function openList(email: string): Promise<Page> {
  const { page } = await startSignedIn(server, email);
  await page.clock.setFixedTime("2026-08-10T04:30:00Z");
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Task", { exact: true }).click();
  await page.getByRole("tab", { name: "Task List" }).click();
  return page;
}
const page = await openList(owner.email);
const binaPage = await openList(bina.email);

const button = (name: string, on = page) => on.getByRole("button", { name, exact: true });
const getTaskNames = (on = page) => on.locator("tbody tr td:nth-child(3)").allInnerTexts();
const selectOption = async (label: string, option: string) => {
  await page.getByLabel(label, { exact: true }).click();
  await page.getByRole("option", { name: option, exact: true }).click();
};
const selectTask = (name: string, on = page) =>
  on.getByRole("row", { name }).getByLabel("Select row").click();

test("the tasks of a month can be filtered, and Back restores the filters", async () => {
  const tasksOfMonth = ["Late fee", "Reply to notice", "Stock of yarn"];
  await expect.poll(() => getTaskNames()).toEqual(tasksOfMonth);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Filter").click();
  for (const [label, option, allLabel, names] of [
    ["Status", "Pending", "All statuses", ["Reply to notice", "Stock of yarn"]],
    ["Type", "Recurring Task", "All types", []],
    ["Billing", "Billable", "All", ["Late fee"]],
    ["Assignee", "Bina Shah", "Anyone", ["Reply to notice"]],
  ] as const) {
    await selectOption(label, option);
    await expect.poll(() => getTaskNames(), { message: label }).toEqual(names);
    await selectOption(label, allLabel);
  }
  await button("GST").click();
  await expect.poll(() => getTaskNames()).toEqual(["Late fee"]);
  await button("Next month").click();
  await expect.poll(() => getTaskNames()).toEqual(["Next month's books"]);

  await page.getByText("Next month's books").click();
  await page.keyboard.press("Alt+ArrowLeft");
  await expect.poll(() => getTaskNames()).toEqual(["Next month's books"]);
  await page.getByText("Sep 2026", { exact: true }).waitFor();
  await button("Clear all").click();
  await expect.poll(() => getTaskNames()).toEqual(tasksOfMonth);
});

test("a group of the summary is listed for all months until the user clears the filters", async () => {
  const showGroup = async (groupBy: string, group: string) => {
    await page.getByRole("tab", { name: "Summary" }).click();
    await page.getByRole("tab", { name: groupBy }).click();
    await page.getByRole("row", { name: group }).click();
  };
  await showGroup("Client", "Silk House");
  const silkTasks = ["Late fee", "Next month's books", "Reply to notice"];
  await expect.poll(() => getTaskNames()).toEqual(silkTasks);
  const search = page.getByPlaceholder("Search task");
  expect(await search.inputValue()).toBe("Silk House");
  await search.fill("yarn");
  expect(await getTaskNames()).toEqual(silkTasks);

  // The client's name isn't used to filter the next group.
  await showGroup("Assigned To", "Bina Shah");
  await expect.poll(() => getTaskNames()).toEqual(["Reply to notice"]);
  expect(await page.getByLabel("Assignee", { exact: true }).innerText()).toBe("Bina Shah");
  await search.fill("yarn");
  await button("Clear filters").click();
  await expect.poll(() => getTaskNames()).toHaveLength(3);
});

test("users can reorder and hide the categories", async () => {
  const getPills = () => page.getByRole("group", { name: "Category" }).getByRole("button").allInnerTexts();
  const [all, first, second, third] = await getPills();
  await button("Manage").click();
  const dragHandle = (name: string) => page.getByRole("button", { name: `Move ${name}`, exact: true });
  await dragHandle(third).hover();
  await page.mouse.down();
  const { x, y } = (await dragHandle(first).boundingBox())!;
  await page.mouse.move(x + 5, y + 10);
  await page.mouse.up();
  expect((await getPills()).slice(0, 4)).toEqual([all, third, first, second]);
  await dragHandle(third).press("ArrowDown");
  expect((await getPills()).slice(0, 4)).toEqual([all, first, third, second]);
  await page.getByLabel(third, { exact: true }).click();
  expect((await getPills()).slice(0, 3)).toEqual([all, first, second]);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Reset").click();
  expect((await getPills()).slice(0, 4)).toEqual([all, first, second, third]);
  await button("Close").last().click();
});

test("users with the right can delete all selected tasks, also those that are hidden by a filter", async () => {
  await expect.poll(() => getTaskNames(binaPage)).toEqual(["Late fee", "Reply to notice"]);
  await selectTask("Late fee", binaPage);
  await button("Delete", binaPage).click();
  await binaPage.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await binaPage.getByText("Delete — partial failure").waitFor();
  await binaPage.getByText("0 succeeded, 1 failed.").waitFor();

  await selectTask("Late fee");
  await selectTask("Stock of yarn");
  await button("Next month").click();
  await selectTask("Next month's books");
  await button("Delete").click();
  await page
    .getByRole("alertdialog", { name: "Delete 3 tasks?" })
    .getByRole("button", { name: "Delete" })
    .click();
  await page.getByText("3 tasks deleted.").waitFor();
  await expect.poll(() => getTaskNames(binaPage), { timeout: 3000 }).toEqual(["Reply to notice"]);

  await button("This month").click();
  await button("Delete Reply to notice").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await page.getByText("Task deleted", { exact: true }).waitFor();
  await page.getByText("No tasks match").waitFor();
});

test("deleting a task fails if it was assigned to another user since the dialog opened", async () => {
  const deleteRight = { module: "task", action: "delete", effect: "grant", scope: "own" } as const;
  await call("permissionOverrides.update", { id: bina.user.id, overrides: [deleteRight] });
  const { id } = await addTask(silkId, "Rent agreement", "2026-08-20", { assigneeIds: [bina.user.id] });
  await button("Delete Rent agreement", binaPage).click();
  await call("tasks.updateAssignment", { id, assigneeIds: [owner.user.id], reviewerIds: [] });
  await binaPage.getByText("No tasks match").waitFor();
  await binaPage.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await binaPage.getByText("This task isn't among those that you can see.").waitFor();
});
