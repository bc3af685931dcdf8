import type { Handler } from "@server/api/defineHandlers";
import { handlers } from "@server/handlers";
import { Refusal } from "@server/store/refusal";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { OperationId } from "@/contract/registry";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

const server = await startTestServer();
const { call, email } = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { page } = await startSignedIn(server, email);

const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const step = (kind: string) => page.getByRole("main").getByRole("button", { name: new RegExp(`^${kind} `) });
const rules = async () => (await call("agentRules.list", {})).items;
const openList = async (module: string) => {
  await button("Agents").first().click();
  await page.getByRole("row", { name: module }).getByText("Add Agents +").click();
};
/** Lets an operation fail once. */
function failOnce(op: OperationId) {
  const answer = handlers[op];
  handlers[op] = {
    ...answer,
    run: () => {
      handlers[op] = answer;
      throw new Refusal("conflict", "Not now.");
    },
  } as Handler;
}

test("each step leads to the next, and a failed publication is made up for by the same agent", async () => {
  await openList("Task");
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
  expect(await findBarriers(page)).toEqual([]);
  await button("Done").click();

  failOnce("agentRules.setStatus");
  await button("Publish").click();
  await page.getByText("GSTR-3B Filing — Q2 is done").waitFor();
  await page.getByText("{{priority}}: see 30 Sep 2026").waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await button("Publish Agent").click();
  await page.getByText("Could not publish agent").waitFor();
  await button("Publish Agent").dblclick();
  await page.getByText("This agent has been published.").waitFor();

  await page.getByRole("row", { name: "Task Completed → Client, Assignee" }).getByText("Enabled").waitFor();
  expect(await rules()).toMatchObject([{ status: "published", subject: "{{task_name}} is done " }]);
});

test("edits stay while others change the agent, and save nothing but themselves", async () => {
  const [{ id }] = await rules();
  await page.getByRole("row", { name: "Task Completed" }).click();
  await step("Recipient").click();
  await page.getByRole("checkbox", { name: "Client" }).click();
  await button("Select Channel →").click();
  await button("Cancel").click();
  await call("agentRules.update", { id, triggerEvent: "task.created" });
  await page.getByText("Task Created → Client, Assignee").waitFor();
  expect(await step("Recipient").innerText()).toContain("\nAssignee");

  // While the agents can't be read, it isn't taken for a new one.
  await server.restart(async () => {
    await page.reload();
    await page.getByText("Couldn't load the agent").waitFor();
  });
  await page.getByText("Edit Task Agent").waitFor({ timeout: 20_000 });
  expect(await step("Recipient").innerText()).toContain("\nAssignee");

  // What was stored before the publication failed can be taken back.
  const [{ subject }] = await rules();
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
  expect(await rules()).toMatchObject([
    { status: "published", triggerEvent: "task.created", recipientRoles: ["assignee"], subject },
  ]);
});

test("in a small window all steps fit in once they are maximised", async () => {
  await page.getByRole("row", { name: "Task Created" }).click();
  await page.setViewportSize({ width: 960, height: 560 });
  const overflow = () =>
    page.evaluate(() => {
      const canvas = document.querySelector("main ol")!.parentElement!;
      return [canvas.scrollWidth - canvas.clientWidth, canvas.scrollHeight - canvas.clientHeight];
    });
  const widthNow = async () => (await step("Event").boundingBox())!.width;
  expect((await overflow())[0]).toBeGreaterThan(0);
  await button("Maximise").click();
  expect(await overflow()).toEqual([0, 0]);
  const fitting = await widthNow();
  await button("Zoom in").click();
  expect(await widthNow()).toBeGreaterThan(fitting);
  await button("Zoom out").click();
  expect(await widthNow()).toBeCloseTo(fitting, 0);
  expect(await findBarriers(page)).toEqual([]);
});

test("variables go in where the user writes, and templates serve the agents of their module", async () => {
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
  // What was written here isn't lost by a press beside the dialog.
  await page.mouse.click(5, 500);
  await button("Cancel").click();
  expect(await step("Action").innerText()).toContain("{{task_name}} is done");

  await openList("DSC");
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

  // What was stored and not published is in the list: the next new agent isn't that one.
  failOnce("agentRules.setStatus");
  await button("Publish").click();
  await button("Publish Agent").click();
  await page.getByText("Could not publish agent").waitFor();
  await button("Cancel").click();
  await openList("DSC");
  await page.getByRole("row", { name: "DSC Expiring Soon → Client" }).getByText("Disabled").waitFor();
  await button("New Agent").click();
  await page.getByText("Click to choose a trigger event").waitFor();
});
