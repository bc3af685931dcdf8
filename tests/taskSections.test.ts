import { startTestServer } from "@server/testing";
import type { ElectronStandIn } from "@stand-in/standIn";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

const server = await startTestServer();
const { user, email, call, client } = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(user, "Employee", "Bina Shah");
const { id: clientId } = await client("Silk House");
const { id: taskId } = await call("tasks.create", {
  clientId,
  name: "GSTR-9",
  startDate: "2027-01-04",
  targetDate: "2027-01-20",
  assigneeIds: [user.id],
  reviewerIds: [bina.user.id],
});
const vikram = { firstName: "Vikram", lastName: "Desai", email: "vikram@silk.example", isPrimary: true };
const rekha = { firstName: "Rekha", lastName: "Solanki", email: "rekha@silk.example" };
for (const contact of [vikram, rekha]) {
  await call("clientContacts.create", { clientId, hasPortalAccess: false, ...contact });
}
const { electron, page } = await startSignedIn(server, email);
await page.clock.setFixedTime(server.context.clock.now());

const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const sees = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const sections = page.getByRole("navigation", { name: "Sections" });
const open = (section: string) => sections.getByRole("button", { name: section }).click();
const add = () => page.getByRole("region").getByRole("button", { name: "Add", exact: true }).click();
async function openTask(name = "GSTR-9") {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Task", { exact: true }).click();
  await page.getByRole("tab", { name: "Task List" }).click();
  await page.getByRole("row", { name }).click();
  await sections.waitFor();
}
await openTask();

test("a comment waits while one looks something up, and others' come in without disturbing it", async () => {
  const field = page.getByRole("textbox", { name: "Write a comment" });
  await field.fill("Table 8 differs by ₹12,640.");
  await button("Home").first().click();
  await openTask();
  await field.press("End");
  await bina.call("taskComments.create", { taskId, body: "The books are closed." });
  await sees("The books are closed.");
  await page.keyboard.type(" Shall I ask?");
  await button("Send").dblclick();
  await expect.poll(() => field.inputValue()).toBe("");
  await sees("Table 8 differs by ₹12,640. Shall I ask?");
  expect((await call("taskComments.list", { taskId })).items).toHaveLength(2);

  await button("Pin comment").last().click();
  await page.getByRole("tab", { name: "Pins" }).click();
  await page.getByRole("complementary", { name: "Details" }).getByText("The books are closed.").waitFor();

  await page.evaluate(() => window.api.window.minimize());
  await bina.call("taskComments.create", { taskId, body: "Yes, please." });
  const notifications = () =>
    electron.evaluate((electron) =>
      (electron as ElectronStandIn).standIn.notifications.map(({ title, body }) => `${title}: ${body}`),
    );
  await expect.poll(notifications).toEqual(["Bina Shah on GSTR-9: Yes, please."]);
  await electron.evaluate((electron) => {
    (electron as ElectronStandIn).standIn.notifications[0].emit("click");
  });
  await sees("Yes, please.");
});

test("one logs one's own time, and what was typed waits until it can be saved", async () => {
  const day = { date: "2027-01-04", logType: "task_linked" as const, taskId, clientId };
  await bina.call("timesheet.create", { ...day, startTime: "10:00", endTime: "12:00", remarks: "GSTR-2B" });
  await open("Timesheet");
  await page.getByRole("row", { name: "Bina Shah 04 Jan 2027 10:00 12:00 02Hrs:00Mins GSTR-2B -" }).waitFor();

  await add();
  await sees("Must be after start time");
  expect(await button("Submit").isDisabled()).toBe(true);
  await page.getByLabel("Date").fill("2027-01-04");
  await page.getByLabel("Start Time").fill("09:00");
  await page.getByLabel("End Time").fill("09:30");
  await button("Cancel").click();
  await add();
  await page.getByLabel("Remarks").fill("Sales");
  await server.restart(async () => {
    await button("Submit").click();
    await sees("Could not log timesheet");
  });
  expect(await page.getByLabel("Start Time").inputValue()).toBe("09:00");
  await button("Submit").dblclick();
  await sees("Timesheet logged");
  await sees("02Hrs:30Mins");

  await button("Edit timesheet entry").click();
  await page.getByLabel("Remarks").fill("");
  await button("Save Changes").click();
  await sees("Timesheet entry updated");
  await page.getByRole("row", { name: "Asha Rao 04 Jan 2027 09:00 09:30 00Hrs:30Mins -" }).waitFor();

  const search = page.getByRole("textbox", { name: "Search" });
  await search.fill(" gstr ");
  await sees("1-1 of 1");
  await open("Comments");
  await open("Timesheet");
  expect(await search.inputValue()).toBe(" gstr ");
  await search.fill("");

  await button("Edit Budget Time").click();
  await page.getByLabel("Hours").fill("1.5");
  await page.keyboard.press("Enter");
  await sees("01Hrs:30Mins");
  await button("Delete timesheet entry").click();
  await button("Delete").click();
  await sees("Timesheet entry deleted");
  await sees("1-1 of 1");
});

test("an expense counts against the budget until it is rejected, and is marked as paid", async () => {
  await open("Expenses");
  await add();
  await page.getByRole("combobox", { name: "Particulars" }).click();
  await page.getByRole("option", { name: "Travel" }).click();
  await page.getByLabel("Amount").fill("1500");
  expect(await page.getByLabel("Expense Date").inputValue()).toBe("2027-01-05");
  expect(await findBarriers(page)).toEqual([]);
  await button("Submit").click();
  await sees("Expense added");
  await sees("₹-1500.00");
  await button("Mark paid").click();
  await button("Mark unpaid").waitFor();
  const { items } = await call("taskExpenses.list", { taskId });
  expect(items).toMatchObject([{ paid: true, employeeId: user.id, particulars: "Travel", amount: 1500 }]);
  await call("taskExpenses.update", { id: items[0].id, status: "Rejected" });
  await sees("₹0.00");
});

test("a checklist is ticked off, one after the other or all at once", async () => {
  await open("Checklist");
  await add();
  await page.getByLabel("Title").fill(" Books ");
  await page.keyboard.press("Enter");
  await sees("Checklist (1)");
  for (const title of ["Sales", "Purchases", "Credit", "Challan"]) {
    await call("taskChecklistItems.create", { taskId, title });
  }
  await page.getByRole("checkbox", { name: "Challan" }).waitFor();
  // Faster than the server answers.
  for (const title of ["Books", "Sales"]) await page.getByRole("checkbox", { name: title }).click();
  await sections.getByText("2/5").waitFor();
  await button("Mark All as Complete").click();
  await sections.getByText("5/5").waitFor();
  await button("Remove Credit").click();
  await sections.getByText("4/4").waitFor();
});

test("a client is mailed what is still missing, in words that one may change", async () => {
  await open("Document Request");
  await button("Add More List").click();
  await page.getByRole("textbox", { name: "Document Name" }).fill("Bank statements");
  await button("Add More").click();
  await button("Add More").click();
  await page.keyboard.type("Purchase register");
  expect(await findBarriers(page)).toEqual([]);
  await button("Submit").click();
  await page.getByRole("checkbox", { name: "Bank statements" }).click();
  await sees("Received");

  const writeMail = () => page.getByRole("region").getByRole("button", { name: "Email" }).click();
  const message = page.getByRole("textbox", { name: "Message" });
  await writeMail();
  expect(await message.inputValue()).toContain(
    "by 20/01/2027, we need the following today:\n1. Purchase register\n\n",
  );
  await button("Put the mail away").click();
  await call("taskDocumentRequests.create", { taskId, items: [{ name: "Form 16A" }] });
  await sees("Form 16A");
  await writeMail();
  expect(await message.inputValue()).toContain("1. Purchase register\n2. Form 16A\n");
  await message.press("Control+Home");
  await page.keyboard.type("Urgent! ");
  await page.getByRole("combobox", { name: "To" }).click();
  await page.getByRole("checkbox", { name: "Rekha Solanki" }).click();
  await page.keyboard.press("Escape");
  await open("Comments");
  await open("Document Request");
  expect(await findBarriers(page)).toEqual([]);
  await button(/^Back to/).click();
  // His own words stay, and the list is today's.
  await call("taskDocumentRequests.create", { taskId, items: [{ name: "Challan" }] });
  await openTask();
  await open("Document Request");
  await sees("Challan");
  await writeMail();
  expect(await message.inputValue()).toMatch(/^Urgent! Hi .*\n.*\n.*\n2. Form 16A\n3. Challan\n\n/);
  await button("Send").dblclick();
  await sees("Document request sent to vikram@silk.example, rekha@silk.example.");
  const mail = server.lastMessage();
  expect(mail).toMatch(
    /^To: vikram@silk.example, rekha@silk.example\nReply-To: asha@raopartners.example\nSubject: Urgent: Documents needed for GSTR-9$/m,
  );
  expect(mail).toContain("Urgent! Hi Silk House,");
  expect(mail).not.toContain("Bank statements");
  await writeMail();
  expect(await message.inputValue()).toMatch(/^Hi Silk House,/);
  await button("Put the mail away").click();
});

test("what the client has handed in is looked at here, or saved where that can't be", async () => {
  const { items } = await call("taskDocumentRequests.list", { taskId });
  const records = server.context.store.firm(user.tenantId!, { id: user.id, now: server.context.clock.now });
  const pixel = "R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";
  const files = [
    { fileName: "Statement.gif", mimeType: "image/gif", base64Data: pixel },
    { fileName: "Register.txt", mimeType: "text/plain", base64Data: btoa("Silk 450") },
  ];
  for (const [index, file] of files.entries()) {
    const { id: clientDocumentId } = await call("clientDocuments.upload", { clientId, ...file });
    records.write("taskDocumentRequests", {
      ...records.get("taskDocumentRequests", items[index].id)!,
      clientDocumentId,
    });
  }
  await page.keyboard.press("F5");
  await sees("Register.txt");
  await button("Review").first().click();
  await page.getByRole("img", { name: "Statement.gif" }).waitFor();
  await button("Close").click();
  await button("Review").last().click();
  await sees("File saved");
});

test("a deleted task leaves the screen, though something typed for it was put aside", async () => {
  await open("Checklist");
  await add();
  await page.getByLabel("Title").fill("Refund");
  await button("Cancel").click();
  await call("tasks.delete", { id: taskId });
  await page.getByRole("heading", { name: "Task not found." }).waitFor();
});

test("a comment that somebody is writing outlives its task until he is done with it", async () => {
  const { id } = await call("tasks.create", { clientId, name: "Refund", startDate: "2027-01-04" });
  await openTask("Refund");
  const field = page.getByRole("textbox", { name: "Write a comment" });
  await field.fill("The bank has the money.");
  await call("tasks.delete", { id });
  await page.getByText("This task doesn't exist any more.").waitFor();
  await field.fill("");
  await page.getByRole("heading", { name: "Task not found." }).waitFor();
});
