import type { Handler } from "@server/api/defineHandlers";
import { handlers } from "@server/handlers";
import { Refusal } from "@server/store/refusal";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { OperationId } from "@/contract/registry";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const { call, email } = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { page } = await startSignedIn(server, email);

const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const step = (kind: string) => page.getByRole("main").getByRole("button", { name: new RegExp(`^${kind} `) });
const listAgents = async () => (await call("agentRules.list", {})).items;
const openAgentList = async (module: string) => {
  await button("Agents").first().click();
  await page.getByRole("row", { name: module }).getByText("Add Agents +").click();
};
/** Makes the next call of an operation fail. */
function failOnce(op: OperationId) {
  const handler = handlers[op];
  handlers[op] = {
    ...handler,
    run: () => {
      handlers[op] = handler;
      throw new Refusal("conflict", "Not now.");
    },
  } as Handler;
}

test("the dialog of each step leads to the next one, and a second attempt to publish creates no second agent", async () => {
  await openAgentList("Task");
  await button("New Agent").click();
  await button("Save Draft").click();
  await page.getByText("Configure all 4 steps first.").waitFor();
  await step("Channel").click();
  await page.getByText("Select recipients first").waitFor();
  await step("Action").click();
  await page.getByText("Select a channel first").waitFor();

  await step("Event").click();
  expect(await page.getByRole("radio", { name: "Due Date Changed" }).isDisabled()).toBe(true);
  await page.getByPlaceholder("Search triggers...").fill(" COMPLETED ");
  await page.getByRole("radio").check();
  await button("Select Recipients →").click();
  await page.getByRole("checkbox", { name: "Client" }).click();
  await page.getByRole("checkbox", { name: "Assignee" }).click();
  await button("Select Channel →").click();
  await button("Configure Action →").click();
  await page.getByLabel("Subject").fill("{{task_name}} is done ");
  await page.getByLabel("Body").fill("{{priority}}: see {{due_date}}");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Done").click();

  failOnce("agentRules.setStatus");
  await button("Publish").click();
  await page.getByText("GSTR-3B Filing — Q2 is done").waitFor();
  await page.getByText("{{priority}}: see 30 Sep 2026").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Publish Agent").click();
  await page.getByText("Could not publish agent").waitFor();
  await button("Publish Agent").dblclick();
  await page.getByText("This agent has been published.").waitFor();

  await page.getByRole("row", { name: "Task Completed → Client, Assignee" }).getByText("Enabled").waitFor();
  expect(await listAgents()).toMatchObject([{ status: "published", subject: "{{task_name}} is done " }]);
});

test("unsaved changes stay when another user edits the agent, and saving them keeps that user's changes", async () => {
  const [{ id }] = await listAgents();
  await page.getByRole("row", { name: "Task Completed" }).click();
  await step("Recipient").click();
  await page.getByRole("checkbox", { name: "Client" }).click();
  await button("Select Channel →").click();
  await button("Cancel").click();
  await call("agentRules.update", { id, triggerEvent: "task.created" });
  await page.getByText("Task Created → Client, Assignee").waitFor();
  expect(await step("Recipient").innerText()).toContain("\nAssignee");

  // While the agent can't be loaded, the screen shows an error, not the form for a new agent.
  await server.restart(async () => {
    await page.reload();
    await page.getByText("Couldn't load the agent").waitFor();
  });
  await page.getByText("Edit Task Agent").waitFor({ timeout: 20_000 });
  expect(await step("Recipient").innerText()).toContain("\nAssignee");

  // Publishing fails after the new subject was saved. The user can then restore the old subject.
  const [{ subject }] = await listAgents();
  const writeSubject = async (text: string) => {
    await step("Action").click();
    await page.getByLabel("Subject").fill(text);
    await button("Done").click();
  };
  await writeSubject("Done");
  failOnce("agentRules.setStatus");
  await button("Publish").click();
  await button("Publish Agent").click();
  await page.getByText("Could not publish agent").waitFor();
  await button("Cancel").click();
  await writeSubject(subject!);
  await button("Save Draft").click();
  await page.getByText("Your draft has been saved.").waitFor();
  expect(await listAgents()).toMatchObject([
    { status: "published", triggerEvent: "task.created", recipientRoles: ["assignee"], subject },
  ]);
});

test("in a small window, a click on Maximise makes all steps visible", async () => {
  await page.getByRole("row", { name: "Task Created" }).click();
  await page.setViewportSize({ width: 960, height: 560 });
  const measureOverflow = () =>
    page.evaluate(() => {
      const canvas = document.querySelector("main ol")!.parentElement!;
      return [canvas.scrollWidth - canvas.clientWidth, canvas.scrollHeight - canvas.clientHeight];
    });
  const stepWidth = async () => (await step("Event").boundingBox())!.width;
  expect((await measureOverflow())[0]).toBeGreaterThan(0);
  await button("Maximise").click();
  expect(await measureOverflow()).toEqual([0, 0]);
  const fittingWidth = await stepWidth();
  await button("Zoom in").click();
  expect(await stepWidth()).toBeGreaterThan(fittingWidth);
  await button("Zoom out").click();
  expect(await stepWidth()).toBeCloseTo(fittingWidth, 0);
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("variables are inserted at the cursor, and templates are only offered to agents of their module", async () => {
  await step("Action").click();
  await page.getByText("No templates saved yet.").waitFor();
  const body = page.getByLabel("Body");
  await button("Priority").click();
  expect(await body.inputValue()).toBe("{{priority}}: see {{due_date}}{{priority}}");
  await body.fill("Dear Meera,");
  await body.evaluate((field: HTMLTextAreaElement) => field.setSelectionRange(5, 10));
  await button("Client Name").click();
  await page.keyboard.type("/");
  expect(await body.inputValue()).toBe("Dear {{client_name}}/Meera,");
  await button("Save as Template").click();
  await page.getByPlaceholder("Template name").fill(" Work is done ");
  await page.keyboard.press("Enter");
  await page.getByText("(1 available)").waitFor();
  await body.fill("");
  await page.getByText("Add a subject and body to continue").waitFor();
  await button("Use").click();
  expect(await body.inputValue()).toBe("Dear {{client_name}}/Meera,");
  // A click outside doesn't close the dialog, because it has unsaved text.
  await page.mouse.click(5, 500);
  await button("Cancel").click();
  expect(await step("Action").innerText()).toContain("{{task_name}} is done");

  await openAgentList("DSC");
  await button("New Agent").click();
  await step("Event").click();
  await page.getByRole("radio").check();
  await button("Select Recipients →").click();
  await page.getByRole("checkbox", { name: "Client" }).click();
  await button("Select Channel →").click();
  await button("Configure Action →").click();
  await page.getByText("(0 available)").waitFor();
  await page.getByLabel("Subject").fill("{{task_name}}");
  await body.fill("It ends on {{due_date}}");
  await button("Done").click();

  // The agent that couldn't be published is in the list, and the next new agent starts with an empty form.
  failOnce("agentRules.setStatus");
  await button("Publish").click();
  await button("Publish Agent").click();
  await page.getByText("Could not publish agent").waitFor();
  await button("Cancel").click();
  await openAgentList("DSC");
  await page.getByRole("row", { name: "DSC Expiring Soon → Client" }).getByText("Disabled").waitFor();
  await button("New Agent").click();
  await page.getByText("Click to choose a trigger event").waitFor();
});
