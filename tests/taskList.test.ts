import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const { call } = owner;
const { id: silk } = await owner.client("Silk House");
const { id: mill } = await owner.client("Cotton Mill");
const gst = await call("services.create", { name: "GSTR-3B", category: "GST", frequency: "Monthly" });
const audit = await call("services.create", { name: "Stock audit", category: "Audit", frequency: "-" });

const add = (
  clientId: string,
  name: string,
  targetDate: string,
  fields: Partial<Input<"tasks.create">> = {},
) => call("tasks.create", { clientId, name, startDate: "2026-08-01", targetDate, ...fields });
await add(silk, "Reply to notice", "2026-08-14", { assigneeIds: [bina.user.id] });
const filed = await add(silk, "Late fee", "2026-08-31", { serviceId: gst.id });
await add(mill, "Stock of yarn", "2026-08-07", { serviceId: audit.id, assigneeIds: [owner.user.id] });
await add(silk, "Next month's books", "2026-09-01", { serviceId: gst.id });
await call("tasks.updateBilling", { id: filed.id, paymentStatus: "Paid" });
await call("tasks.updateStatus", { id: filed.id, status: "Completed" });

async function openList(email: string): Promise<Page> {
  const { page } = await startSignedIn(server, email);
  await page.clock.setFixedTime("2026-08-10T04:30:00Z");
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Task", { exact: true }).click();
  await page.getByRole("tab", { name: "Task List" }).click();
  return page;
}
const page = await openList(owner.email);
const colleague = await openList(bina.email);

const button = (name: string, on = page) => on.getByRole("button", { name, exact: true });
/** The names of the listed tasks. */
const listed = (on = page) => on.locator("tbody tr td:nth-child(3)").allInnerTexts();
const choose = async (label: string, option: string) => {
  await page.getByLabel(label, { exact: true }).click();
  await page.getByRole("option", { name: option, exact: true }).click();
};
const tick = (name: string, on = page) => on.getByRole("row", { name }).getByLabel("Select row").click();

test("a month's tasks are narrowed by all that one may ask for, and Back finds it again", async () => {
  const month = ["Late fee", "Reply to notice", "Stock of yarn"];
  await expect.poll(() => listed()).toEqual(month);
  expect(await findBarriers(page)).toEqual([]);
  await button("Filter").click();
  for (const [label, option, all, names] of [
    ["Status", "Pending", "All statuses", ["Reply to notice", "Stock of yarn"]],
    ["Type", "Recurring Task", "All types", []],
    ["Billing", "Billable", "All", ["Late fee"]],
    ["Assignee", "Bina Shah", "Anyone", ["Reply to notice"]],
  ] as const) {
    await choose(label, option);
    await expect.poll(() => listed(), { message: label }).toEqual(names);
    await choose(label, all);
  }
  await button("GST").click();
  await expect.poll(() => listed()).toEqual(["Late fee"]);
  await button("Next month").click();
  await expect.poll(() => listed()).toEqual(["Next month's books"]);

  await page.getByText("Next month's books").click();
  await page.keyboard.press("Alt+ArrowLeft");
  await expect.poll(() => listed()).toEqual(["Next month's books"]);
  await page.getByText("Sep 2026", { exact: true }).waitFor();
  await button("Clear all").click();
  await expect.poll(() => listed()).toEqual(month);
});

test("a group of the summary is listed over all months, whatever is typed, until it is cleared", async () => {
  const showGroup = async (by: string, group: string) => {
    await page.getByRole("tab", { name: "Summary" }).click();
    await page.getByRole("tab", { name: by }).click();
    await page.getByRole("row", { name: group }).click();
  };
  await showGroup("Client", "Silk House");
  const hers = ["Late fee", "Next month's books", "Reply to notice"];
  await expect.poll(() => listed()).toEqual(hers);
  const search = page.getByPlaceholder("Search task");
  expect(await search.inputValue()).toBe("Silk House");
  await search.fill("yarn");
  expect(await listed()).toEqual(hers);

  // The name of the client doesn't narrow the next group.
  await showGroup("Assigned To", "Bina Shah");
  await expect.poll(() => listed()).toEqual(["Reply to notice"]);
  expect(await page.getByLabel("Assignee", { exact: true }).innerText()).toBe("Bina Shah");
  await search.fill("yarn");
  await button("Clear filters").click();
  await expect.poll(() => listed()).toHaveLength(3);
});

test("everybody puts the categories in his own order, and hides those that he doesn't need", async () => {
  const pills = () => page.getByRole("group", { name: "Category" }).getByRole("button").allInnerTexts();
  const [all, first, second, third] = await pills();
  await button("Manage").click();
  const grip = (name: string) => page.getByRole("button", { name: `Move ${name}`, exact: true });
  await grip(third).hover();
  await page.mouse.down();
  const { x, y } = (await grip(first).boundingBox())!;
  await page.mouse.move(x + 5, y + 10);
  await page.mouse.up();
  expect((await pills()).slice(0, 4)).toEqual([all, third, first, second]);
  await grip(third).press("ArrowDown");
  expect((await pills()).slice(0, 4)).toEqual([all, first, third, second]);
  await page.getByLabel(third, { exact: true }).click();
  expect((await pills()).slice(0, 3)).toEqual([all, first, second]);
  expect(await findBarriers(page)).toEqual([]);
  await button("Reset").click();
  expect((await pills()).slice(0, 4)).toEqual([all, first, second, third]);
  await button("Close").last().click();
});

test("ticked tasks go together, also hidden ones, from all windows; and from nobody without the right", async () => {
  await expect.poll(() => listed(colleague)).toEqual(["Late fee", "Reply to notice"]);
  await tick("Late fee", colleague);
  await button("Delete", colleague).click();
  await colleague.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await colleague.getByText("Delete — partial failure").waitFor();
  await colleague.getByText("0 succeeded, 1 failed.").waitFor();

  await tick("Late fee");
  await tick("Stock of yarn");
  await button("Next month").click();
  await tick("Next month's books");
  await button("Delete").click();
  await page
    .getByRole("alertdialog", { name: "Delete 3 tasks?" })
    .getByRole("button", { name: "Delete" })
    .click();
  await page.getByText("3 tasks deleted.").waitFor();
  await expect.poll(() => listed(colleague), { timeout: 3000 }).toEqual(["Reply to notice"]);

  await button("This month").click();
  await button("Delete Reply to notice").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await page.getByText("Task deleted", { exact: true }).waitFor();
  await page.getByText("No tasks match").waitFor();
});

test("a task that was given to somebody else before one deletes it isn't told as deleted", async () => {
  const right = { module: "task", action: "delete", effect: "grant", scope: "own" } as const;
  await call("permissionOverrides.update", { id: bina.user.id, overrides: [right] });
  const { id } = await add(silk, "Rent agreement", "2026-08-20", { assigneeIds: [bina.user.id] });
  await button("Delete Rent agreement", colleague).click();
  await call("tasks.updateAssignment", { id, assigneeIds: [owner.user.id], reviewerIds: [] });
  await colleague.getByText("No tasks match").waitFor();
  await colleague.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await colleague.getByText("This task isn't among those that you may see.").waitFor();
});
