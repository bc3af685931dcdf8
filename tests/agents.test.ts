import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { id: clientId } = await owner.client("Silk House", { email: "office@silk.example" });

const createAgent = (triggerEvent: string, recipientRoles: Input<"agentRules.create">["recipientRoles"]) =>
  owner.call("agentRules.create", {
    module: "task",
    triggerEvent,
    recipientRoles,
    channel: "email",
    timing: "immediate",
    subject: "{{task_name}}",
    body: "Dear {{recipient_name}}",
  });
await createAgent("task.completed", ["assignee", "client"]);
await createAgent("task.overdue", ["manager"]);

const { page } = await startSignedIn(server, owner.email);
const button = (name: string) => page.getByRole("button", { name, exact: true });
const row = (name: string) => page.getByRole("row", { name });

async function completeNewTask(name: string, assigneeIds = [owner.user.id]) {
  const startDate = server.context.clock.today();
  const { id } = await owner.call("tasks.create", { clientId, name, startDate, assigneeIds });
  await owner.call("tasks.updateStatus", { id, status: "Completed" });
}

test("an enabled agent sends mails, and the history shows the results", async () => {
  await button("Agents").click();
  await row("Task").getByText("0 Active Agents").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await row("Task").getByRole("button", { name: "Add Agents +" }).click();
  await page.getByPlaceholder("Search").fill(" COMPLETED ");
  await row("Task Overdue → Manager").waitFor({ state: "detached" });
  const agent = row("Task Completed → Assignee, Client");
  expect(await agent.innerText()).toMatch(/Email\s+Assignee, Client\s+—\s+Disabled/);
  await agent.getByRole("switch", { name: "Enable agent" }).press("Space");
  await agent.getByText("Enabled").waitFor();
  // The switch is disabled while it saves, and gets the focus back afterwards.
  await expect.poll(() => agent.locator("[role=switch]:focus").count()).toBe(1);
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await completeNewTask("GSTR-1");
  // The time of the agent's run appears without reloading the list.
  await agent.getByText(/^\d\d \w+ \d{4}, \d\d:\d\d$/).waitFor();
  await button("Back to Agents").click();
  await row("Task").getByText("1 Active Agent", { exact: true }).waitFor();
  await page.getByRole("tab", { name: "Agent History" }).click();
  await row("Successful").getByText("Sent to 2").waitFor();

  await owner.call("clients.update", { id: clientId, businessName: "Silk Mansion", email: null });
  await completeNewTask("GSTR-3B", []);
  await row("Skipped").getByText("Silk Mansion has no e-mail address.").waitFor();
  await button("1 Skipped").click();
  await row("Successful").waitFor({ state: "detached" });
  await button("1 Skipped").press("Enter");
  expect(await button("1 Skipped").getAttribute("aria-pressed")).toBe("true");
  await button("2 Total Executions").click();
  await row("Successful").getByText("Silk Mansion").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("while the server can't be reached, switching or deleting an agent fails with an error", async () => {
  await page.getByRole("tab", { name: "Modules" }).click();
  await row("Task").getByRole("button", { name: "Add Agents +" }).click();
  const agent = row("Task Overdue → Manager");
  await agent.waitFor();
  await server.restart(async () => {
    await agent.getByRole("switch").click();
    await page.getByText("Could not switch the agent").waitFor();
    expect(await agent.getByRole("switch").isChecked()).toBe(false);
    await agent.getByRole("button", { name: "Delete agent" }).click();
    await button("Delete").click();
    await page.getByText("Could not delete the agent").waitFor();
  });
  // The dialog is still open.
  await button("Delete").click();
  await agent.waitFor({ state: "detached" });
  await row("Task Completed → Assignee, Client").waitFor();
});
