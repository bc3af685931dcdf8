import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startApp } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";
import { signIn } from "./signIn";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const { id: clientId } = await owner.client("Silk House");
const addTask = (name: string, assigneeId: string) =>
  owner.call("tasks.create", { clientId, name, startDate: "2026-08-01", assigneeIds: [assigneeId] });
await addTask("Stock audit", bina.user.id);
await addTask("Reply to notice", bina.user.id);
await addTask("GSTR-3B", owner.user.id);

const { page } = await startApp({ env: { KAVLO_API_URL: server.address, TZ: "Asia/Kolkata" } });
await signIn(page, server, owner.email);
// In the app's time zone it is two in the morning, while in UTC it is still the day before.
await page.clock.setFixedTime("2026-08-09T20:30:00Z");
const openPlanner = () => page.getByRole("button", { name: "Sprints" }).click();
await openPlanner();

const button = (name: string) => page.getByRole("button", { name, exact: true });
const dialog = page.getByRole("dialog");
const row = (name: string) => page.getByRole("row", { name });
const selectTask = (name: string) => dialog.getByRole("row", { name }).getByLabel("Select row").click();

test("tasks are planned for the local date, only once each, and counted for each staff member", async () => {
  await page.getByText("2026-08-10", { exact: true }).waitFor();
  await page.getByText("Organize today's tasks").waitFor();
  await button("Add").click();
  expect(await dialog.getByLabel("Sprint Date").inputValue()).toBe("2026-08-10");
  await selectTask("Stock audit");
  await selectTask("GSTR-3B");
  // Selected tasks stay selected while a filter hides them, and after the dialog was cancelled.
  await dialog.getByLabel("Team member").click();
  await page.getByRole("option", { name: "Bina Shah" }).click();
  await expect.poll(() => dialog.getByRole("row", { name: "GSTR-3B" }).count()).toBe(0);
  await dialog.getByRole("button", { name: "Cancel" }).click();
  await button("Add").click();
  await selectTask("Reply to notice");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await dialog.getByRole("button", { name: "Add to Planner" }).click();
  await page.getByText("3 tasks scheduled for 2026-08-10.").waitFor();

  await button("Add").click();
  await selectTask("Stock audit");
  await dialog.getByRole("button", { name: "Add to Planner" }).click();
  await page.getByText("1 task scheduled for 2026-08-10.").waitFor();
  await page.getByText("10 Aug 2026 Task Activity").waitFor();
  await row("Bina Shah 2 2 0").waitFor();
  await row("Asha Rao 1 1 0").waitFor();
});

test("the board immediately counts a completed task, and a task that is removed from the plan disappears", async () => {
  await page.getByText("0%").first().waitFor();
  await button("Task").click();
  await page.getByRole("tab", { name: "Task List" }).click();
  await page.getByText("Stock audit").click();
  await button("Complete").click();
  await page.getByText("Task marked Completed").waitFor();
  await button("No").click();
  await openPlanner();
  await page.getByText("33%").waitFor();

  // Another user completes a task of the same plan.
  const { items } = await bina.call("sprintPlanner.listByDate", { date: "2026-08-10" });
  const [noticeEntry] = items.filter(({ taskName }) => taskName === "Reply to notice");
  await bina.call("tasks.updateStatus", { id: noticeEntry.taskId, status: "Completed" });
  await page.getByText("67%").waitFor();

  await button("Tasks of Bina Shah").click();
  await page.getByRole("row", { name: "Stock audit" }).last().getByLabel("Remove from planner").click();
  await row("Bina Shah 1 0 0").waitFor();
  await page.getByRole("tab", { name: "List" }).click();
  expect(await page.locator("tbody tr td:nth-child(2)").allInnerTexts()).toEqual([
    "Reply to notice",
    "GSTR-3B",
  ]);
});
