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
const choose = async (label: string, option: string) => {
  await page.getByLabel(label).click();
  await page.getByRole("option", { name: option }).click();
};
const names = async () => (await call("clients.list", {})).items.map(({ businessName }) => businessName);

/** The server makes these changes at once, and answers when it is let. */
let answer = () => {};
for (const op of [
  "clients.create",
  "invoices.update",
  "taskComments.create",
  "leads.convertToClient",
  "attendance.clockIn",
] as const) {
  const { run, ...admission } = handlers[op] as Handler & {
    run: (request: unknown, input: unknown) => unknown;
  };
  const answerLate = async (request: unknown, input: unknown) => {
    const made = run(request, input);
    await new Promise<void>((resolve) => {
      answer = resolve;
    });
    return made;
  };
  handlers[op] = { ...admission, run: answerLate } as Handler;
}
// The app waits for 15 seconds, and here for one.
await electron.evaluate(({ net }) => {
  const { fetch } = net;
  net.fetch = (address, request) => {
    const isLate = request?.method === "POST" && /\/v1\/(clients|invoices\/update)$/.test(String(address));
    return fetch.call(net, address, isLate ? { ...request, signal: AbortSignal.timeout(1000) } : request);
  };
});

test("a form whose answer came too late makes one record, however often and from where it is saved again", async () => {
  const clients = page.getByRole("navigation", { name: "Workspace" }).getByText("Clients", { exact: true });
  const tell = async (text: string) => {
    await page.getByText(text).first().waitFor();
    await button("Dismiss").click();
  };
  const write = async (name: string) => {
    await clients.click();
    await button("Add client").click();
    await choose("Business Entity", "Trust");
    await choose("Place of Supply", "Gujarat");
    await page.getByLabel("Business Name").fill(name);
    await page.getByLabel("Legal Name").fill(name);
    await button("Save").click();
    await tell("Could not reach the server.");
    answer();
  };
  await write("Silk House");
  await button("Save").click();
  await tell("Silk House was added as");

  // Whoever comes back to it, or has corrected it, may not know that it is there.
  await write("Asha Trader");
  await clients.click();
  await button("Add client").click();
  await button("Save").click();
  await tell("Your first try did get through");
  await button("Cancel").click();
  await write("Deccan Trader");
  await page.getByLabel("Business Name").fill("Deccan Traders");
  await button("Save").click();
  await tell("Your first try did get through");
  expect(await names()).toEqual(["Asha Trader", "Bhandari Foods", "Deccan Trader", "Silk House"]);
});

test("a line that came to a draft late is there once, and a second time when it is meant", async () => {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Task", { exact: true }).click();
  await page.getByRole("tab", { name: "Task List" }).click();
  await page.getByRole("row", { name: "GSTR-9" }).click();
  const sections = page.getByRole("navigation", { name: "Sections" });
  await sections.getByRole("button", { name: "Invoice" }).click();
  const link = async () => {
    await button("Add").click();
    await page.getByRole("menuitem", { name: "Link Existing Invoice" }).click();
    await choose("Draft Invoice", draft.documentNumber);
    await page.getByLabel("Amount").fill("5000");
    await button("Link").click();
  };
  const lines = async () => (await call("invoices.get", { id: draft.id })).lineItems.length;
  const isLinked = page.getByText("Invoice linked");
  await link();
  await page.getByText("Could not link invoice").waitFor();
  await button("Link").click();
  await isLinked.waitFor();
  expect(await lines()).toBe(2);

  await button("Dismiss").last().click();
  await link();
  await expect.poll(lines).toBe(3);
  answer();
  await isLinked.waitFor();
});

test("what is typed while a comment is on its way stays", async () => {
  await page.getByRole("navigation", { name: "Sections" }).getByText("Comments").click();
  const field = page.getByLabel("Write a comment");
  await field.fill("Table 8 differs.");
  await button("Send").click();
  await expect.poll(async () => (await call("taskComments.list", { taskId })).items.length).toBe(1);
  await field.press("ArrowLeft");
  await page.keyboard.type("Shall I ask?");
  answer();
  await expect.poll(() => field.inputValue()).toBe("Shall I ask?");
});

test("a lead that has become a client doesn't call the user away from what he types by then", async () => {
  const place = { businessEntity: "Trust", placeOfSupply: "Gujarat" };
  const leads = page.getByRole("navigation", { name: "Workspace" }).getByText("Leads", { exact: true });
  const convert = async (contactPersonName: string) => {
    const { id } = await call("leads.create", { contactPersonName, ...place });
    await leads.click();
    await page.getByRole("row", { name: contactPersonName }).click();
    await button("Convert to Client").click();
    await page.getByLabel("Referred By").fill("Vikram Rao");
    await button("Save").click();
    await expect.poll(async () => (await call("leads.get", { id })).convertedClientId).toBeTruthy();
  };
  await convert("Kiran Rao");
  await leads.click();
  await button("Add lead").click();
  await page.getByLabel("Contact Person Name").fill("Meera Shah");
  answer();
  await page.getByText("Lead converted to client").waitFor();
  expect(await page.getByLabel("Contact Person Name").inputValue()).toBe("Meera Shah");
  await page.getByRole("dialog").getByRole("button", { name: "Cancel" }).click();

  // Nor does it go on asking whether to give up what is saved by then.
  await convert("Rekha Iyer");
  await button("Back to Rekha Iyer").click();
  await button("Stay").waitFor();
  answer();
  await button("Stay").waitFor({ state: "detached" });
});

test("whoever presses until something happens begins the day, and doesn't end it at once", async () => {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Home", { exact: true }).click();
  await button("Punch In").hover();
  let clickCount = 0;
  const press = async () => {
    clickCount += 1;
    await page.mouse.down({ clickCount });
    await page.mouse.up({ clickCount });
    await page.waitForTimeout(300);
  };
  while (clickCount < 4) await press();
  answer();
  await button("Punch Out").waitFor();
  await press();
  await button("Punch Out").waitFor();
});
