import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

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
const task = () => call("tasks.get", { id: taskId });

async function openTask(page: Page) {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Task", { exact: true }).click();
  await page.getByRole("tab", { name: "Task List" }).click();
  await page.getByRole("row", { name: "Reply to notice" }).click();
  await page.getByRole("heading", { name: "Reply to notice" }).waitFor();
}
async function start(email: string) {
  const { page } = await startSignedIn(server, email);
  await page.clock.setFixedTime(server.context.clock.now());
  await openTask(page);
  return page;
}
const page = await start(owner.email);
const colleague = await start(bina.email);

const button = (name: string | RegExp, on = page) => on.getByRole("button", { name, exact: true });
const sees = (text: string, on = page) => on.getByText(text, { exact: true }).first().waitFor();
const section = (name: string) =>
  page.getByRole("navigation", { name: "Sections" }).getByRole("button", { name }).click();
const panel = page.getByRole("complementary", { name: "Details" });
const openTab = (name: string) => panel.getByRole("tab", { name }).click();

test("the timer runs on while one is elsewhere, and its time is logged", async () => {
  await button("Start Timer").dblclick();
  await button(/^Stop Timer · 00:00:0\d$/).waitFor();
  await sees("In Progress", colleague);
  await button("Home").first().click();
  await panel.waitFor({ state: "detached" });
  server.advanceClock(125);
  await page.clock.setFixedTime(server.context.clock.now());
  await openTask(page);
  await button(/^Stop Timer · 00:02:0\d$/).click();
  await sees("Logged 00Hrs:02Mins.");
  await button("Start Timer").waitFor();
  await page.getByText("Actual 00:02:00").waitFor();
});

test("completing stops the timer, and a refusal says what is missing", async () => {
  const restricted = { taskCompletionRestriction: "compliance" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value: restricted });
  const { id } = await call("taskChecklistItems.create", { taskId, title: "Sign the reply" });
  await button("Start Timer").click();
  await button(/^Stop Timer/).waitFor();
  await button("Complete").click();
  await page.getByText('"Sign the reply" is still open.').waitFor();
  await call("taskChecklistItems.update", { id, completed: true });
  await button("Start Timer").click();
  await button(/^Stop Timer/).waitFor();
  await button("Complete").click();
  await sees("Task marked Completed");
  await button("No").click();
  // Disabled while it saved, the button had lost the focus before the question came.
  await expect.poll(() => button("Complete").evaluate((it) => it === document.activeElement)).toBe(true);
  await button("Start Timer").waitFor();
  await sees("100%");
});

test("a colleague's changes show at once, and leave alone what one is typing", async () => {
  await openTab("UDIN");
  await button("Edit UDIN").press("Enter");
  await page.keyboard.type("270412345678901234");
  await button("Send for Review", colleague).click();
  await sees("Sent for Review", page);
  // The rest of it stands in a mail, or in another task.
  await button(/^Back to/).click();
  await openTask(page);
  await openTab("UDIN");
  expect(await page.getByLabel("UDIN Number").inputValue()).toBe("270412345678901234");
  await button("Save").click();
  await sees("UDIN updated");
  await sees("270412345678901234");

  await button("Edit UDIN").click();
  // Only the day of a date: to the form, the field looks empty.
  const date = page.getByLabel("Generated On");
  await date.press("5");
  await button("Save").click();
  expect(await date.evaluate((field: HTMLInputElement) => field.validity.badInput)).toBe(true);
  await date.press("Backspace");
  await page.getByLabel("UDIN Number").fill("");
  await button("Save").click();
  await button("Edit UDIN").waitFor();
  expect((await task()).udinNumber).toBeUndefined();
});

test("people come and go, and who does both parts is rated for each", async () => {
  await openTab("Info");
  await button("Add assignee").click();
  await button("Add reviewer").click();
  await page.getByRole("combobox", { name: "Reviewer" }).click();
  await page.getByRole("checkbox", { name: "Asha Rao" }).click();
  await page.keyboard.press("Escape");
  await button("Save").click();
  await button("Add reviewer").waitFor();
  expect(await task()).toMatchObject({ assigneeNames: ["Bina Shah"], reviewerNames: ["Bina Shah"] });

  await section("Task Summary");
  await button("Edit the feedback for Bina Shah").last().click();
  expect(await button("Save").isDisabled()).toBe(true);
  await button("4 stars").click();
  await page.getByRole("textbox", { name: "Feedback" }).fill(" Thorough ");
  expect(await findBarriers(page)).toEqual([]);
  await button("Save").click();
  await page.getByRole("row", { name: "Bina Shah Primary Reviewer 4 Thorough" }).waitFor();
  await page.getByRole("row", { name: "Bina Shah Primary Assignee 0 -" }).waitFor();

  // All three before the server has answered the first.
  const done = page.getByRole("radio", { name: /^(Billed|Paid|Filed)$/ });
  await done.evaluateAll((options) => {
    for (const option of options) (option as HTMLElement).click();
  });
  const marks = { billingStatus: "Billed", paymentStatus: "Paid", filedDate: "2027-01-05" };
  await expect.poll(task).toMatchObject(marks);
});

test("an accessibility checker finds nothing, in any section or tab, also in a small window", async () => {
  const names = await page.getByRole("navigation", { name: "Sections" }).getByRole("button").allInnerTexts();
  expect(names[0]).toMatch("Comments");
  for (const name of names.filter(Boolean)) {
    await section(name.split("\n")[0]);
    expect(await findBarriers(page), name).toEqual([]);
  }
  await page.setViewportSize({ width: 960, height: 560 });
  for (const name of await panel.getByRole("tab").allInnerTexts()) {
    await openTab(name);
    expect(await findBarriers(page), name).toEqual([]);
  }
}, 60_000);

test("whoever is taken off a task while he writes keeps his words, but no timer, and reads why it went", async () => {
  await button("Start Timer", colleague).click();
  await button(/^Stop Timer/, colleague).waitFor();
  const comment = colleague.getByRole("textbox", { name: "Write a comment" });
  await comment.fill("The notice says");
  await call("tasks.updateAssignment", { id: taskId, assigneeIds: [], reviewerIds: [owner.user.id] });
  await colleague.getByText("This task isn't among those that you may see.").waitFor();
  expect(await comment.inputValue()).toBe("The notice says");
  await button("Start Timer", colleague).waitFor();
});
