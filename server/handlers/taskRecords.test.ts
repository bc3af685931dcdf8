import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const { call, client } = asha;

async function createTask(fields = {}) {
  const { id: clientId } = await client("Silk House");
  const assigneeIds = [bina.user.id];
  const startDate = "2027-01-05";
  return call("tasks.create", { clientId, name: "GSTR-9", startDate, assigneeIds, ...fields });
}
const base64Data = Buffer.from("Taxi 450").toString("base64");

test("with the firm's setting, a task can be completed only after all items of its checklist", async () => {
  const { id: taskId } = await createTask();
  const addItem = (title: string) => call("taskChecklistItems.create", { taskId, title });
  const [firstItem] = [await addItem("Books"), await addItem("Reconciliation"), await addItem("Challan")];
  const listItems = async () =>
    (await call("taskChecklistItems.list", { taskId })).items.map(({ title, completed }) => [
      title,
      completed,
    ]);
  await call("taskChecklistItems.update", { id: firstItem.id, completed: true });
  await call("taskChecklistItems.update", { id: firstItem.id, title: "Ledgers" });
  expect(await listItems()).toEqual([
    ["Ledgers", true],
    ["Reconciliation", false],
    ["Challan", false],
  ]);

  const completeTask = () => call("tasks.updateStatus", { id: taskId, status: "Completed" });
  const value = { taskCompletionRestriction: "compliance" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value });
  await expect(completeTask()).rejects.toThrow("2 checklist items are still open");
  await call("taskChecklistItems.markAll", { taskId, completed: true });
  expect(await completeTask()).toMatchObject({ status: "Completed" });
});

test("requested documents keep their order, and the mail has a link to the portal if all recipients can use it", async () => {
  const { id: taskId, clientId } = await createTask();
  const names = ["Bank statement", "Sales register", "Purchase register", "Stock"];
  const requestDocuments = (documentNames: string[]) =>
    call("taskDocumentRequests.create", { taskId, items: documentNames.map((name) => ({ name })) });
  await requestDocuments(names.slice(0, 3));
  const {
    items: [stock],
  } = await requestDocuments(names.slice(3));
  await call("taskDocumentRequests.update", { id: stock.id, received: true });
  const { items } = await call("taskDocumentRequests.list", { taskId });
  expect(items.map(({ name }) => name)).toEqual(names);
  expect(items.map(({ received }) => received)).toEqual([false, false, false, true]);

  for (const [legalName, businessEmail] of [
    ["Rao & Co.", "office@rao.example"],
    ["Advisory", "advisory@rao.example"],
  ]) {
    await call("billingOrgs.create", { legalName, businessEmail });
  }
  for (const email of ["office@silk.example", "cfo@silk.example"]) {
    await call("clientContacts.create", { clientId, firstName: "Meera", email, hasPortalAccess: true });
  }
  const mail = { taskId, to: ["office@silk.example", "cfo@silk.example"], body: "1. Stock <2026> & books" };
  await call("taskDocumentRequests.sendEmail", { ...mail, subject: "Documents\r\nBcc: me@evil.example" });
  const sent = server.lastMessage();
  expect(sent).toMatch(
    /^From: "Rao & Co." .*\nTo: office@silk.example, cfo@silk.example\nReply-To: office@rao.example\nSubject: Documents Bcc: me@evil.example\n/,
  );
  expect(sent).toContain("\n1. Stock <2026> & books\n");
  expect(sent).toMatch(/<a href="https:\/\/portal.kavlo.example"[^>]*>Submit documents<\/a>/);

  // One of the recipients has no access to the portal.
  const to = ["cfo@silk.example", "clerk@silk.example"];
  await call("taskDocumentRequests.sendEmail", { ...mail, to, subject: "Documents" });
  expect(server.lastMessage()).not.toContain("Submit documents");
  // The portal's page for document requests is switched off.
  const value = { documentRequests: false };
  await call("settings.set", { key: "client_portal.access", scope: "tenant", value });
  await call("taskDocumentRequests.sendEmail", { ...mail, subject: "Documents" });
  expect(server.lastMessage()).not.toContain("Submit documents");
});

test("the task's members are notified of a comment, and only its author can delete it", async () => {
  const { id: taskId } = await createTask({ reviewerIds: [asha.user.id] });
  const windows = await Promise.all([asha, bina].map(({ accessToken }) => server.connectWindow(accessToken)));
  const addComment = (callAs: typeof call, body: string) => callAs("taskComments.create", { taskId, body });
  const { id } = await addComment(call, "Where are the books?");
  await addComment(bina.call, "In the cupboard.");
  const listNotifications = () =>
    windows.map((connection) => connection.receivedEvents("notify").map((event) => event.notification.body));
  await expect.poll(listNotifications).toEqual([["In the cupboard."], ["Where are the books?"]]);
  for (const connection of windows) connection.close();

  expect(await bina.call("taskComments.setPinned", { id, pinned: true })).toMatchObject({ pinned: true });
  await expect(bina.call("taskComments.delete", { id })).rejects.toThrow("forbidden");
  await call("taskComments.delete", { id });
  const { items } = await call("taskComments.list", { taskId });
  expect(items.map(({ body }) => body)).toEqual(["In the cupboard."]);
});

test("expenses count towards the service's budget unless they are rejected, and have their own receipts", async () => {
  const service = { name: "Stock Audit", category: "Audit", frequency: "-", maxBudget: 2000 } as const;
  const { id: serviceId } = await call("services.create", service);
  const { id: taskId, clientId } = await createTask({ serviceId });
  const addExpense = (amount: number, expenseDate = "2027-01-05") =>
    bina.call("taskExpenses.create", {
      taskId,
      amount,
      transactionType: "Billable to Client",
      particulars: "Travel",
      expenseDate,
      paymentType: "UPI",
      incurredBy: "Employee",
    });
  await expect(addExpense(100, "2028-01-05")).rejects.toThrow("in the future");
  const [{ id }, other] = [await addExpense(1500.1), await addExpense(0.2)];
  const file = { taskId, fileName: "taxi.txt", mimeType: "text/plain", base64Data };
  const receipt = await bina.call("taskAttachments.upload", { ...file, expenseId: id });
  await bina.call("taskAttachments.upload", file);
  const expenseList = await call("taskExpenses.list", { taskId });
  expect(expenseList).toMatchObject({ budgetAmount: 2000, actualAmount: 1500.3 });
  expect(expenseList.items).toMatchObject([
    { id: other.id, attachmentCount: 0 },
    { id, attachmentCount: 1, employeeName: "Bina Shah", status: "Pending", paid: false },
  ]);
  const countFiles = async (filter = {}) =>
    (await call("taskAttachments.list", { taskId, ...filter })).items.length;
  expect([
    await countFiles(),
    await countFiles({ expenseId: id }),
    await countFiles({ expenseId: other.id }),
  ]).toEqual([1, 1, 0]);
  expect(await call("taskAttachments.get", { id: receipt.id })).toMatchObject({ base64Data });

  await expect(bina.call("taskExpenses.update", { id, paid: true })).rejects.toThrow("your own expenses");
  await expect(bina.call("taskExpenses.update", { id, status: "Approved" })).rejects.toThrow("forbidden");
  // A task or client with an expense that must still be paid back can't be deleted.
  const notPaidBackMessage = "expenses haven't been paid back: ₹1,500.3 to Bina Shah for \"";
  await expect(call("tasks.delete", { id: taskId })).rejects.toThrow(notPaidBackMessage);
  await expect(call("clients.delete", { id: clientId })).rejects.toThrow(notPaidBackMessage);
  await call("taskExpenses.update", { id, status: "Rejected" });
  expect((await call("taskExpenses.list", { taskId })).actualAmount).toBe(0.2);
  await call("taskExpenses.delete", { id });
  await expect(call("taskAttachments.get", { id: receipt.id })).rejects.toThrow("not_found");
});

test("each member has one rating for each role in a task, and can't rate themselves", async () => {
  const { id: taskId } = await createTask();
  const rateBina = (role: "Assignee" | "Reviewer", rating?: number, feedback?: string, callAs = call) =>
    callAs("taskFeedback.upsert", { taskId, employeeId: bina.user.id, role, rating, feedback });
  await expect(rateBina("Assignee", 5, "Great!", bina.call)).rejects.toThrow("You can't rate yourself");
  await rateBina("Assignee", 3, "Slow.");
  await rateBina("Reviewer", 4);
  await rateBina("Assignee", 5);
  await rateBina("Reviewer", undefined, "Thorough.");
  const { items } = await call("taskFeedback.list", { taskId });
  expect(items.map(({ role, rating, feedback }) => [role, rating, feedback])).toEqual([
    ["Assignee", 5, "Slow."],
    ["Reviewer", 4, "Thorough."],
  ]);
  expect((await rateBina("Assignee", undefined, "")).feedback || undefined).toBeUndefined();
});
