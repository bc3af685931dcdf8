import type { Handler } from "@server/api/defineHandlers";
import { handlers } from "@server/handlers";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";

const server = await startTestServer();
const { call, client, user, email } = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { id: clientId } = await client("Bhandari Foods");
const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Partners" });
const draft = await call("invoices.create", {
  documentType: "invoice",
  billingOrgId,
  clientId,
  issueDate: "2027-01-05",
  dueDate: "2027-01-20",
  lineItems: [{ description: "Travel", price: 100 }],
});
const { id: taskId } = await call("tasks.create", {
  clientId,
  name: "GSTR-9",
  startDate: "2027-01-04",
  assigneeIds: [user.id],
});
const { electron, page } = await startSignedIn(server, email);
await page.clock.setFixedTime(server.context.clock.now());
const button = (name: string) => page.getByRole("button", { name, exact: true }).first();
const selectOption = async (label: string, option: string) => {
  await page.getByLabel(label).click();
  await page.getByRole("option", { name: option }).click();
};
const listClientNames = async () =>
  (await call("clients.list", {})).items.map(({ businessName }) => businessName);

// The server makes these changes immediately, but only answers when the test calls `sendAnswer`.
let sendAnswer = () => {};
for (const op of [
  "clients.create",
  "invoices.update",
  "taskComments.create",
  "leads.convertToClient",
  "attendance.clockIn",
] as const) {
  const { run, ...handlerOptions } = handlers[op] as Handler & {
    run: (request: unknown, input: unknown) => unknown;
  };
  const answerLate = async (request: unknown, input: unknown) => {
    const result = run(request, input);
    await new Promise<void>((resolve) => {
      sendAnswer = resolve;
    });
    return result;
  };
  handlers[op] = { ...handlerOptions, run: answerLate } as Handler;
}
// The app waits 15 seconds for an answer. Here, it only waits one second for these two operations.
await electron.evaluate(({ net }) => {
  const { fetch } = net;
  net.fetch = (address, request) => {
    const isShortened =
      request?.method === "POST" && /\/v1\/(clients|invoices\/update)$/.test(String(address));
    return fetch.call(
      net,
      address,
      isShortened ? { ...request, signal: AbortSignal.timeout(1000) } : request,
    );
  };
});

test("a client who is saved again because the answer came too late is only added once", async () => {
  const clientsButton = page
    .getByRole("navigation", { name: "Workspace" })
    .getByText("Clients", { exact: true });
  const dismissToast = async (text: string) => {
    await page.getByText(text).first().waitFor();
    await button("Dismiss").click();
  };
  const saveWithLateAnswer = async (name: string) => {
    await clientsButton.click();
    await button("Add client").click();
    await selectOption("Business Entity", "Trust");
    await selectOption("Place of Supply", "Gujarat");
    await page.getByLabel("Business Name").fill(name);
    await page.getByLabel("Legal Name").fill(name);
    await button("Save").click();
    await dismissToast("Could not reach the server.");
    sendAnswer();
  };
  await saveWithLateAnswer("Silk House");
  await button("Save").click();
  await dismissToast("Silk House was added as");

  // If the user has left or changed the form before saving it again, a message says that the first attempt succeeded.
  await saveWithLateAnswer("Asha Trader");
  await clientsButton.click();
  await button("Add client").click();
  await button("Save").click();
  await dismissToast("Your first attempt was successful");
  await button("Cancel").click();
  await saveWithLateAnswer("Deccan Trader");
  await page.getByLabel("Business Name").fill("Deccan Traders");
  await button("Save").click();
  await dismissToast("Your first attempt was successful");
  expect(await listClientNames()).toEqual(["Asha Trader", "Bhandari Foods", "Deccan Trader", "Silk House"]);
});

test("linking a task to a draft again after a late answer adds one line, and a later link adds another", async () => {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Task", { exact: true }).click();
  await page.getByRole("tab", { name: "Task List" }).click();
  await page.getByRole("row", { name: "GSTR-9" }).click();
  const sections = page.getByRole("navigation", { name: "Sections" });
  await sections.getByRole("button", { name: "Invoice" }).click();
  const linkTaskToDraft = async () => {
    await button("Add").click();
    await page.getByRole("menuitem", { name: "Link Existing Invoice" }).click();
    await selectOption("Draft Invoice", draft.documentNumber);
    await page.getByLabel("Amount").fill("5000");
    await button("Link").click();
  };
  const countLines = async () => (await call("invoices.get", { id: draft.id })).lineItems.length;
  const successToast = page.getByText("Invoice linked");
  await linkTaskToDraft();
  await page.getByText("Could not link invoice").waitFor();
  await button("Link").click();
  await successToast.waitFor();
  expect(await countLines()).toBe(2);

  await button("Dismiss").last().click();
  await linkTaskToDraft();
  await expect.poll(countLines).toBe(3);
  sendAnswer();
  await successToast.waitFor();
});

test("text that is typed while a comment is being sent stays in the field", async () => {
  await page.getByRole("navigation", { name: "Sections" }).getByText("Comments").click();
  const field = page.getByLabel("Write a comment");
  await field.fill("Table 8 differs.");
  await button("Send").click();
  await expect.poll(async () => (await call("taskComments.list", { taskId })).items.length).toBe(1);
  await field.press("ArrowLeft");
  await page.keyboard.type("Shall I ask?");
  sendAnswer();
  await expect.poll(() => field.inputValue()).toBe("Shall I ask?");
});

test("a late answer to a lead's conversion doesn't close a form that was opened in the meantime", async () => {
  const requiredFields = { businessEntity: "Trust", placeOfSupply: "Gujarat" };
  const leadsButton = page.getByRole("navigation", { name: "Workspace" }).getByText("Leads", { exact: true });
  const convertLead = async (contactPersonName: string) => {
    const { id } = await call("leads.create", { contactPersonName, ...requiredFields });
    await leadsButton.click();
    await page.getByRole("row", { name: contactPersonName }).click();
    await button("Convert to Client").click();
    await page.getByLabel("Referred By").fill("Vikram Rao");
    await button("Save").click();
    await expect.poll(async () => (await call("leads.get", { id })).convertedClientId).toBeTruthy();
  };
  await convertLead("Kiran Rao");
  await leadsButton.click();
  await button("Add lead").click();
  await page.getByLabel("Contact Person Name").fill("Meera Shah");
  sendAnswer();
  await page.getByText("Lead converted to client").waitFor();
  expect(await page.getByLabel("Contact Person Name").inputValue()).toBe("Meera Shah");
  await page.getByRole("dialog").getByRole("button", { name: "Cancel" }).click();

  // The question about unsaved text closes when the answer arrives, because the text has been saved.
  await convertLead("Rekha Iyer");
  await button("Back to Rekha Iyer").click();
  await button("Stay").waitFor();
  sendAnswer();
  await button("Stay").waitFor({ state: "detached" });
});

test("a user who keeps clicking on Punch In until the answer arrives isn't punched out again", async () => {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Home", { exact: true }).click();
  await button("Punch In").hover();
  let clickCount = 0;
  const click = async () => {
    clickCount += 1;
    await page.mouse.down({ clickCount });
    await page.mouse.up({ clickCount });
    await page.waitForTimeout(300);
  };
  while (clickCount < 4) await click();
  sendAnswer();
  await button("Punch Out").waitFor();
  await click();
  await button("Punch Out").waitFor();
});
