import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const NOW = "2026-08-10T04:30:00Z";

const server = await startTestServer();
server.advanceClock((Date.parse(NOW) - Date.parse("2027-01-05T04:00:00Z")) / 1000);
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { user: meera } = await server.hire(firm.user, "Employee", "Meera Pillai");
const { id: clientId } = await firm.client("Silk House");
await firm.client("Bhandari Foods");
// A second client with the same name, such as a branch.
await firm.client("Bhandari Foods");
const gstService = await firm.call("services.create", {
  name: "GSTR-3B",
  category: "GST",
  frequency: "Monthly",
  isRecurring: true,
  startDay: 1,
  targetDueDay: 20,
});
await firm.call("clientServiceEnrollments.toggle", { clientId, serviceId: gstService.id, enabled: true });
const { page } = await startSignedIn(server, firm.email);
await page.clock.setFixedTime(NOW);
await page.getByRole("navigation", { name: "Workspace" }).getByText("Task", { exact: true }).click();

const button = (name: string) => page.getByRole("button", { name, exact: true });
const dialog = page.getByRole("dialog");
const openTab = (name: string) =>
  page.getByRole("tablist", { name: "Tasks" }).getByRole("tab", { name }).click();
const waitForToast = (text: string) => page.getByRole("status").getByText(text).first().waitFor();
async function selectOption(label: string, option: string) {
  await dialog.getByRole("combobox", { name: label, exact: true }).click();
  await page.getByRole("option", { name: option, exact: true }).click();
}

test("Cancel keeps the values of a one-time task, which can then be added", async () => {
  await button("Add task").click();
  await selectOption("Client", "Silk House");
  await selectOption("Service", "GSTR-3B");
  // The return for August is due in September.
  expect(await dialog.getByLabel("Target Due Date").inputValue()).toBe("2026-09-20");
  // Without a service, the dates that it had filled in are removed too.
  await selectOption("Service", "None");
  expect(await dialog.getByLabel("Target Due Date").inputValue()).toBe("");
  await dialog.getByLabel("Task Name").fill("Reply to notice");
  await dialog.getByLabel("Start Date").fill("2026-08-10");
  await dialog.getByLabel("Target Due Date").fill("2026-08-14");
  await dialog.getByLabel("Assignee").click();
  await page.getByRole("checkbox", { name: "Meera Pillai" }).click();
  await page.keyboard.press("Escape");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Cancel").click();
  await button("Add task").click();
  await button("Submit").click();
  await waitForToast("Task created for Silk House.");

  const { items } = await firm.call("tasks.list", { clientId });
  expect(items).toMatchObject([
    { name: "Reply to notice", startDate: "2026-08-10", targetDate: "2026-08-14", assigneeIds: [meera.id] },
  ]);
  await openTab("Task List");
  await page.getByRole("row", { name: /#TSK[0-9A-F]{5} Reply to notice/ }).waitFor();
});

test("the task for a period can only be added once, and an error keeps the selected values", async () => {
  const fillDialog = async () => {
    await button("Add task").click();
    await selectOption("Frequency", "Monthly");
    await selectOption("Client", "Silk House");
    await selectOption("Service", "GSTR-3B");
    await selectOption("Select Period", "Jul 2026");
  };
  await fillDialog();
  await button("Submit").click();
  await waitForToast("Task added");
  await dialog.waitFor({ state: "detached" });
  const { items } = await firm.call("tasks.list", { clientId });
  expect(items.find(({ periodKey }) => periodKey === "2026-07")).toMatchObject({
    name: "GSTR-3B - Jul 2026",
    startDate: "2026-08-01",
    targetDate: "2026-08-20",
  });

  await fillDialog();
  await button("Submit").click();
  await waitForToast("This client already has the task GSTR-3B - Jul 2026.");
  expect(await dialog.getByLabel("Select Period").innerText()).toBe("Jul 2026");
  // This client has no monthly service, so the selected period isn't valid any more.
  await selectOption("Client", "Bhandari Foods · CL-0003");
  await dialog.getByText("This client has no monthly service.").waitFor();
  expect(await button("Submit").isDisabled()).toBe(true);
  await button("Close").click();
});

test("a click on a row of the summary lists its tasks of all months", async () => {
  const overdueTask = { name: "Net worth certificate", startDate: "2026-05-02", assigneeIds: [meera.id] };
  await firm.call("tasks.create", { clientId, ...overdueTask });
  await openTab("Summary");
  const row = page.getByRole("row", { name: "Meera Pillai" });
  await expect
    .poll(() => row.getByRole("cell").allInnerTexts())
    .toEqual([
      expect.stringContaining("Meera Pillai"),
      ...["2", "—", "—", "—", "2", "1", "—", "—", "—", "—", "2", "0.0%"],
    ]);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await row.click();
  await page.getByText("All months").first().waitFor();
  await page.getByRole("row", { name: "Net worth certificate" }).waitFor();
  expect(await page.getByRole("row", { name: /#TSK/ }).count()).toBe(2);

  await openTab("Analytics");
  await page.getByText("Tasks by status").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
});
