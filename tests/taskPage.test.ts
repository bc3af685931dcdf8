import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const { call } = owner;
const { id: clientId } = await owner.client("Silk House");
const { id: taskId } = await call("tasks.create", {
  clientId,
  name: "Reply to notice",
  startDate: "2027-01-04",
  targetDate: "2027-01-04",
  assigneeIds: [bina.user.id],
  reviewerIds: [bina.user.id, owner.user.id],
});
const getTask = () => call("tasks.get", { id: taskId });

async function openTask(page: Page) {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Task", { exact: true }).click();
  await page.getByRole("tab", { name: "Task List" }).click();
  await page.getByRole("row", { name: "Reply to notice" }).click();
  await page.getByRole("heading", { name: "Reply to notice" }).waitFor();
}
async function openTaskPage(email: string) {
  const { page } = await startSignedIn(server, email);
  await page.clock.setFixedTime(server.context.clock.now());
  await openTask(page);
  return page;
}
const page = await openTaskPage(owner.email);
const binaPage = await openTaskPage(bina.email);

const button = (name: string | RegExp, on = page) => on.getByRole("button", { name, exact: true });
const waitForText = (text: string, on = page) => on.getByText(text, { exact: true }).first().waitFor();
const openSection = (name: string) =>
  page.getByRole("navigation", { name: "Sections" }).getByRole("button", { name }).click();
const panel = page.getByRole("complementary", { name: "Details" });
const openTab = (name: string) => panel.getByRole("tab", { name }).click();

test("the timer keeps running while the user is on another screen, and its time is logged", async () => {
  await button("Start Timer").dblclick();
  await button(/^Stop Timer · 00:00:0\d$/).waitFor();
  await waitForText("In Progress", binaPage);
  await button("Home").first().click();
  await panel.waitFor({ state: "detached" });
  server.advanceClock(125);
  await page.clock.setFixedTime(server.context.clock.now());
  await openTask(page);
  await button(/^Stop Timer · 00:02:0\d$/).click();
  await waitForText("Logged 00Hrs:02Mins.");
  await button("Start Timer").waitFor();
  await page.getByText("Actual 00:02:00").waitFor();
});

test("completing a task stops its timer, and fails if a checklist item is still open", async () => {
  const accessSettings = { taskCompletionRestriction: "compliance" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value: accessSettings });
  const { id } = await call("taskChecklistItems.create", { taskId, title: "Sign the reply" });
  await button("Start Timer").click();
  await button(/^Stop Timer/).waitFor();
  await button("Complete").click();
  await page.getByText('"Sign the reply" is still open.').waitFor();
  await call("taskChecklistItems.update", { id, completed: true });
  await button("Start Timer").click();
  await button(/^Stop Timer/).waitFor();
  await button("Complete").click();
  await waitForText("Task marked Completed");
  await button("No").click();
  // The button has lost the focus because it was disabled while saving. It gets the focus back.
  await expect.poll(() => button("Complete").evaluate((it) => it === document.activeElement)).toBe(true);
  await button("Start Timer").waitFor();
  await waitForText("100%");
});

test("changes by another user appear immediately, and don't affect text that the user is typing", async () => {
  await openTab("UDIN");
  await button("Edit UDIN").press("Enter");
  await page.keyboard.type("270412345678901234");
  await button("Send for Review", binaPage).click();
  await waitForText("Sent for Review", page);
  // The typed text is still there after the user has visited another screen.
  await button(/^Back to/).click();
  await openTask(page);
  await openTab("UDIN");
  expect(await page.getByLabel("UDIN Number").inputValue()).toBe("270412345678901234");
  await button("Save").click();
  await waitForText("UDIN updated");
  await waitForText("270412345678901234");

  await button("Edit UDIN").click();
  // If only the day of a date is typed, the form sees an empty field.
  const dateField = page.getByLabel("Generated On");
  await dateField.press("5");
  await button("Save").click();
  expect(await dateField.evaluate((field: HTMLInputElement) => field.validity.badInput)).toBe(true);
  await dateField.press("Backspace");
  await page.getByLabel("UDIN Number").fill("");
  await button("Save").click();
  await button("Edit UDIN").waitFor();
  expect((await getTask()).udinNumber).toBeUndefined();
});

test("assignees and reviewers can be changed, and a person with both roles gets feedback for each", async () => {
  await openTab("Info");
  await button("Add assignee").click();
  await button("Add reviewer").click();
  await page.getByRole("combobox", { name: "Reviewer" }).click();
  await page.getByRole("checkbox", { name: "Asha Rao" }).click();
  await page.keyboard.press("Escape");
  await button("Save").click();
  await button("Add reviewer").waitFor();
  expect(await getTask()).toMatchObject({ assigneeNames: ["Bina Shah"], reviewerNames: ["Bina Shah"] });

  await openSection("Task Summary");
  await button("Edit the feedback for Bina Shah").last().click();
  expect(await button("Save").isDisabled()).toBe(true);
  await button("4 stars").click();
  await page.getByRole("textbox", { name: "Feedback" }).fill(" Thorough ");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Save").click();
  await page.getByRole("row", { name: "Bina Shah Primary Reviewer 4 Thorough" }).waitFor();
  await page.getByRole("row", { name: "Bina Shah Primary Assignee 0 -" }).waitFor();

  // Clicks all three options before the server has answered the first request.
  const doneOptions = page.getByRole("radio", { name: /^(Billed|Paid|Filed)$/ });
  await doneOptions.evaluateAll((options) => {
    for (const option of options) (option as HTMLElement).click();
  });
  const statuses = { billingStatus: "Billed", paymentStatus: "Paid", filedDate: "2027-01-05" };
  await expect.poll(getTask).toMatchObject(statuses);
});

test("all sections and tabs are accessible, also in a small window", async () => {
  const names = await page.getByRole("navigation", { name: "Sections" }).getByRole("button").allInnerTexts();
  expect(names[0]).toMatch("Comments");
  for (const name of names.filter(Boolean)) {
    await openSection(name.split("\n")[0]);
    expect(await findAccessibilityProblems(page), name).toEqual([]);
  }
  await page.setViewportSize({ width: 960, height: 560 });
  for (const name of await panel.getByRole("tab").allInnerTexts()) {
    await openTab(name);
    expect(await findAccessibilityProblems(page), name).toEqual([]);
  }
}, 60_000);

test("a user who is removed from a task sees the reason, and keeps the comment that they are writing", async () => {
  await button("Start Timer", binaPage).click();
  await button(/^Stop Timer/, binaPage).waitFor();
  const commentField = binaPage.getByRole("textbox", { name: "Write a comment" });
  await commentField.fill("The notice says");
  await call("tasks.updateAssignment", { id: taskId, assigneeIds: [], reviewerIds: [owner.user.id] });
  await binaPage.getByText("This task isn't among those that you can see.").waitFor();
  expect(await commentField.inputValue()).toBe("The notice says");
  await button("Start Timer", binaPage).waitFor();
});
