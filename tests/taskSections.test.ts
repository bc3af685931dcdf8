import { startTestServer } from "@server/testing";
import type { ElectronStandIn } from "@stand-in/standIn";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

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
const waitForText = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const sectionNavigation = page.getByRole("navigation", { name: "Sections" });
const openSection = (section: string) => sectionNavigation.getByRole("button", { name: section }).click();
const clickAdd = () => page.getByRole("region").getByRole("button", { name: "Add", exact: true }).click();
async function openTask(name = "GSTR-9") {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Task", { exact: true }).click();
  await page.getByRole("tab", { name: "Task List" }).click();
  await page.getByRole("row", { name }).click();
  await sectionNavigation.waitFor();
}
await openTask();

test("an unsent comment is kept on other screens, and new comments of others don't affect it", async () => {
  const commentField = page.getByRole("textbox", { name: "Write a comment" });
  await commentField.fill("Table 8 differs by ₹12,640.");
  await button("Home").first().click();
  await openTask();
  await commentField.press("End");
  await bina.call("taskComments.create", { taskId, body: "The books are closed." });
  await waitForText("The books are closed.");
  await page.keyboard.type(" Shall I ask?");
  await button("Send").dblclick();
  await expect.poll(() => commentField.inputValue()).toBe("");
  await waitForText("Table 8 differs by ₹12,640. Shall I ask?");
  expect((await call("taskComments.list", { taskId })).items).toHaveLength(2);

  await button("Pin comment").last().click();
  await page.getByRole("tab", { name: "Pins" }).click();
  await page.getByRole("complementary", { name: "Details" }).getByText("The books are closed.").waitFor();

  await page.evaluate(() => window.api.window.minimize());
  await bina.call("taskComments.create", { taskId, body: "Yes, please." });
  const getNotifications = () =>
    electron.evaluate((electron) =>
      (electron as ElectronStandIn).standIn.notifications.map(({ title, body }) => `${title}: ${body}`),
    );
  await expect.poll(getNotifications).toEqual(["Bina Shah on GSTR-9: Yes, please."]);
  await electron.evaluate((electron) => {
    (electron as ElectronStandIn).standIn.notifications[0].emit("click");
  });
  await waitForText("Yes, please.");
});

test("users log their own time, and the dialog keeps its values until they can be saved", async () => {
  const entry = { date: "2027-01-04", logType: "task_linked" as const, taskId, clientId };
  await bina.call("timesheet.create", { ...entry, startTime: "10:00", endTime: "12:00", remarks: "GSTR-2B" });
  await openSection("Timesheet");
  await page.getByRole("row", { name: "Bina Shah 04 Jan 2027 10:00 12:00 02Hrs:00Mins GSTR-2B -" }).waitFor();

  await clickAdd();
  await waitForText("Must be after start time");
  expect(await button("Submit").isDisabled()).toBe(true);
  await page.getByLabel("Date").fill("2027-01-04");
  await page.getByLabel("Start Time").fill("09:00");
  await page.getByLabel("End Time").fill("09:30");
  await button("Cancel").click();
  await clickAdd();
  await page.getByLabel("Remarks").fill("Sales");
  await server.restart(async () => {
    await button("Submit").click();
    await waitForText("Could not log timesheet");
  });
  expect(await page.getByLabel("Start Time").inputValue()).toBe("09:00");
  await button("Submit").dblclick();
  await waitForText("Timesheet logged");
  await waitForText("02Hrs:30Mins");

  await button("Edit timesheet entry").click();
  await page.getByLabel("Remarks").fill("");
  await button("Save Changes").click();
  await waitForText("Timesheet entry updated");
  await page.getByRole("row", { name: "Asha Rao 04 Jan 2027 09:00 09:30 00Hrs:30Mins -" }).waitFor();

  const searchField = page.getByRole("textbox", { name: "Search" });
  await searchField.fill(" gstr ");
  await waitForText("1-1 of 1");
  await openSection("Comments");
  await openSection("Timesheet");
  expect(await searchField.inputValue()).toBe(" gstr ");
  await searchField.fill("");

  await button("Edit Budget Time").click();
  await page.getByLabel("Hours").fill("1.5");
  await page.keyboard.press("Enter");
  await waitForText("01Hrs:30Mins");
  await button("Delete timesheet entry").click();
  await button("Delete").click();
  await waitForText("Timesheet entry deleted");
  await waitForText("1-1 of 1");
});

test("an expense counts against the budget until it is rejected, and can be marked as paid", async () => {
  await openSection("Expenses");
  await clickAdd();
  await page.getByRole("combobox", { name: "Particulars" }).click();
  await page.getByRole("option", { name: "Travel" }).click();
  await page.getByLabel("Amount").fill("1500");
  expect(await page.getByLabel("Expense Date").inputValue()).toBe("2027-01-05");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Submit").click();
  await waitForText("Expense added");
  await waitForText("₹-1500.00");
  await button("Mark paid").click();
  await button("Mark unpaid").waitFor();
  const { items } = await call("taskExpenses.list", { taskId });
  expect(items).toMatchObject([{ paid: true, employeeId: user.id, particulars: "Travel", amount: 1500 }]);
  await call("taskExpenses.update", { id: items[0].id, status: "Rejected" });
  await waitForText("₹0.00");
});

test("checklist items can be completed one by one, or all with one click", async () => {
  await openSection("Checklist");
  await clickAdd();
  await page.getByLabel("Title").fill(" Books ");
  await page.keyboard.press("Enter");
  await waitForText("Checklist (1)");
  for (const title of ["Sales", "Purchases", "Credit", "Challan"]) {
    await call("taskChecklistItems.create", { taskId, title });
  }
  await page.getByRole("checkbox", { name: "Challan" }).waitFor();
  // Clicks the second checkbox before the server has answered the first request.
  for (const title of ["Books", "Sales"]) await page.getByRole("checkbox", { name: title }).click();
  await sectionNavigation.getByText("2/5").waitFor();
  await button("Mark All as Complete").click();
  await sectionNavigation.getByText("5/5").waitFor();
  await button("Remove Credit").click();
  await sectionNavigation.getByText("4/4").waitFor();
});

test("the mail to the client lists the missing documents, and the user can edit it", async () => {
  await openSection("Document Request");
  await button("Add More List").click();
  await page.getByRole("textbox", { name: "Document Name" }).fill("Bank statements");
  await button("Add More").click();
  await button("Add More").click();
  await page.keyboard.type("Purchase register");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Submit").click();
  await page.getByRole("checkbox", { name: "Bank statements" }).click();
  await waitForText("Received");

  const openMail = () => page.getByRole("region").getByRole("button", { name: "Email" }).click();
  const messageField = page.getByRole("textbox", { name: "Message" });
  await openMail();
  expect(await messageField.inputValue()).toContain(
    "by 20/01/2027, we need the following today:\n1. Purchase register\n\n",
  );
  await button("Close the mail").click();
  await call("taskDocumentRequests.create", { taskId, items: [{ name: "Form 16A" }] });
  await waitForText("Form 16A");
  await openMail();
  expect(await messageField.inputValue()).toContain("1. Purchase register\n2. Form 16A\n");
  await messageField.press("Control+Home");
  await page.keyboard.type("Urgent! ");
  await page.getByRole("combobox", { name: "To" }).click();
  await page.getByRole("checkbox", { name: "Rekha Solanki" }).click();
  await page.keyboard.press("Escape");
  await openSection("Comments");
  await openSection("Document Request");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button(/^Back to/).click();
  // The user's own text is kept, and the list of documents is updated.
  await call("taskDocumentRequests.create", { taskId, items: [{ name: "Challan" }] });
  await openTask();
  await openSection("Document Request");
  await waitForText("Challan");
  await openMail();
  expect(await messageField.inputValue()).toMatch(/^Urgent! Hi .*\n.*\n.*\n2. Form 16A\n3. Challan\n\n/);
  await button("Send").dblclick();
  await waitForText("Document request sent to vikram@silk.example, rekha@silk.example.");
  const sentMail = server.lastMessage();
  expect(sentMail).toMatch(
    /^To: vikram@silk.example, rekha@silk.example\nReply-To: asha@raopartners.example\nSubject: Urgent: Documents needed for GSTR-9$/m,
  );
  expect(sentMail).toContain("Urgent! Hi Silk House,");
  expect(sentMail).not.toContain("Bank statements");
  await openMail();
  expect(await messageField.inputValue()).toMatch(/^Hi Silk House,/);
  await button("Close the mail").click();
});

test("documents from the client open in a preview, or are saved if their type can't be shown", async () => {
  const { items } = await call("taskDocumentRequests.list", { taskId });
  const ownerRecords = server.context.store.firm(user.tenantId!, {
    id: user.id,
    now: server.context.clock.now,
  });
  const pixel = "R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";
  const files = [
    { fileName: "Statement.gif", mimeType: "image/gif", base64Data: pixel },
    { fileName: "Register.txt", mimeType: "text/plain", base64Data: btoa("Silk 450") },
  ];
  for (const [index, file] of files.entries()) {
    const { id: clientDocumentId } = await call("clientDocuments.upload", { clientId, ...file });
    ownerRecords.write("taskDocumentRequests", {
      ...ownerRecords.get("taskDocumentRequests", items[index].id)!,
      clientDocumentId,
    });
  }
  await page.keyboard.press("F5");
  await waitForText("Register.txt");
  await button("Review").first().click();
  await page.getByRole("img", { name: "Statement.gif" }).waitFor();
  await button("Close").click();
  await button("Review").last().click();
  await waitForText("File saved");
});

test("the page of a deleted task closes, even if a cancelled dialog contains text", async () => {
  await openSection("Checklist");
  await clickAdd();
  await page.getByLabel("Title").fill("Refund");
  await button("Cancel").click();
  await call("tasks.delete", { id: taskId });
  await page.getByRole("heading", { name: "Task not found." }).waitFor();
});

test("the page of a deleted task stays open while it contains an unsent comment", async () => {
  const { id } = await call("tasks.create", { clientId, name: "Refund", startDate: "2027-01-04" });
  await openTask("Refund");
  const field = page.getByRole("textbox", { name: "Write a comment" });
  await field.fill("The bank has the money.");
  await call("tasks.delete", { id });
  await page.getByText("This task doesn't exist any more.").waitFor();
  await field.fill("");
  await page.getByRole("heading", { name: "Task not found." }).waitFor();
});
