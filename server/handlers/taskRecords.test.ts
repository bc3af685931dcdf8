import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const { call, client } = asha;

async function openTask(fields = {}) {
  const { id: clientId } = await client("Silk House");
  const assigneeIds = [bina.user.id];
  const startDate = "2027-01-05";
  return call("tasks.create", { clientId, name: "GSTR-9", startDate, assigneeIds, ...fields });
}
const base64Data = Buffer.from("Taxi 450").toString("base64");

test("a task is completed once its checklist is, if the firm says so", async () => {
  const { id: taskId } = await openTask();
  const add = (title: string) => call("taskChecklistItems.create", { taskId, title });
  const [books] = [await add("Books"), await add("Reconciliation"), await add("Challan")];
  const titles = async () =>
    (await call("taskChecklistItems.list", { taskId })).items.map(({ title, completed }) => [
      title,
      completed,
    ]);
  await call("taskChecklistItems.update", { id: books.id, completed: true });
  await call("taskChecklistItems.update", { id: books.id, title: "Ledgers" });
  expect(await titles()).toEqual([
    ["Ledgers", true],
    ["Reconciliation", false],
    ["Challan", false],
  ]);

  const complete = () => call("tasks.updateStatus", { id: taskId, status: "Completed" });
  const value = { taskCompletionRestriction: "compliance" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value });
  await expect(complete()).rejects.toThrow("2 items of the checklist are still open");
  await call("taskChecklistItems.markAll", { taskId, completed: true });
  expect(await complete()).toMatchObject({ status: "Completed" });
});

test("documents are asked for in order, and the mail leads to where they are handed in", async () => {
  const { id: taskId, clientId } = await openTask();
  const names = ["Bank statement", "Sales register", "Purchase register", "Stock"];
  const ask = (some: string[]) =>
    call("taskDocumentRequests.create", { taskId, items: some.map((name) => ({ name })) });
  await ask(names.slice(0, 3));
  const {
    items: [stock],
  } = await ask(names.slice(3));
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

  // Not everybody may hand them in there.
  const to = ["cfo@silk.example", "clerk@silk.example"];
  await call("taskDocumentRequests.sendEmail", { ...mail, to, subject: "Documents" });
  expect(server.lastMessage()).not.toContain("Submit documents");
  // Nor does anybody while that part of the portal is switched off.
  const value = { documentRequests: false };
  await call("settings.set", { key: "client_portal.access", scope: "tenant", value });
  await call("taskDocumentRequests.sendEmail", { ...mail, subject: "Documents" });
  expect(server.lastMessage()).not.toContain("Submit documents");
});

test("a comment reaches the task's people, and only its author deletes it", async () => {
  const { id: taskId } = await openTask({ reviewerIds: [asha.user.id] });
  const windows = await Promise.all([asha, bina].map(({ accessToken }) => server.connectWindow(accessToken)));
  const comment = (as: typeof call, body: string) => as("taskComments.create", { taskId, body });
  const { id } = await comment(call, "Where are the books?");
  await comment(bina.call, "In the cupboard.");
  const told = () =>
    windows.map((window) => window.receivedEvents("notify").map((event) => event.notification.body));
  await expect.poll(told).toEqual([["In the cupboard."], ["Where are the books?"]]);
  for (const window of windows) window.close();

  expect(await bina.call("taskComments.setPinned", { id, pinned: true })).toMatchObject({ pinned: true });
  await expect(bina.call("taskComments.delete", { id })).rejects.toThrow("forbidden");
  await call("taskComments.delete", { id });
  const { items } = await call("taskComments.list", { taskId });
  expect(items.map(({ body }) => body)).toEqual(["In the cupboard."]);
});

test("expenses count against the service's budget until they are rejected, and keep their receipts", async () => {
  const service = { name: "Stock Audit", category: "Audit", frequency: "-", maxBudget: 2000 } as const;
  const { id: serviceId } = await call("services.create", service);
  const { id: taskId, clientId } = await openTask({ serviceId });
  const spend = (amount: number, expenseDate = "2027-01-05") =>
    bina.call("taskExpenses.create", {
      taskId,
      amount,
      transactionType: "Billable to Client",
      particulars: "Travel",
      expenseDate,
      paymentType: "UPI",
      incurredBy: "Employee",
    });
  await expect(spend(100, "2028-01-05")).rejects.toThrow("still to come");
  const [{ id }, other] = [await spend(1500.1), await spend(0.2)];
  const file = { taskId, fileName: "taxi.txt", mimeType: "text/plain", base64Data };
  const receipt = await bina.call("taskAttachments.upload", { ...file, expenseId: id });
  await bina.call("taskAttachments.upload", file);
  const listed = await call("taskExpenses.list", { taskId });
  expect(listed).toMatchObject({ budgetAmount: 2000, actualAmount: 1500.3 });
  expect(listed.items).toMatchObject([
    { id: other.id, attachmentCount: 0 },
    { id, attachmentCount: 1, employeeName: "Bina Shah", status: "Pending", paid: false },
  ]);
  const files = async (more = {}) => (await call("taskAttachments.list", { taskId, ...more })).items.length;
  expect([await files(), await files({ expenseId: id }), await files({ expenseId: other.id })]).toEqual([
    1, 1, 0,
  ]);
  expect(await call("taskAttachments.get", { id: receipt.id })).toMatchObject({ base64Data });

  await expect(bina.call("taskExpenses.update", { id, paid: true })).rejects.toThrow("his own expense");
  await expect(bina.call("taskExpenses.update", { id, status: "Approved" })).rejects.toThrow("forbidden");
  // With the task it would go out of sight.
  const owed = 'Not paid back yet: ₹1,500.3 to Bina Shah for "';
  await expect(call("tasks.delete", { id: taskId })).rejects.toThrow(owed);
  await expect(call("clients.delete", { id: clientId })).rejects.toThrow(owed);
  await call("taskExpenses.update", { id, status: "Rejected" });
  expect((await call("taskExpenses.list", { taskId })).actualAmount).toBe(0.2);
  await call("taskExpenses.delete", { id });
  await expect(call("taskAttachments.get", { id: receipt.id })).rejects.toThrow("not_found");
});

test("somebody has one rating for each part in a task, and not from himself", async () => {
  const { id: taskId } = await openTask();
  const rate = (role: "Assignee" | "Reviewer", rating?: number, feedback?: string, as = call) =>
    as("taskFeedback.upsert", { taskId, employeeId: bina.user.id, role, rating, feedback });
  await expect(rate("Assignee", 5, "Great!", bina.call)).rejects.toThrow("Nobody rates himself");
  await rate("Assignee", 3, "Slow.");
  await rate("Reviewer", 4);
  await rate("Assignee", 5);
  await rate("Reviewer", undefined, "Thorough.");
  const { items } = await call("taskFeedback.list", { taskId });
  expect(items.map(({ role, rating, feedback }) => [role, rating, feedback])).toEqual([
    ["Assignee", 5, "Slow."],
    ["Reviewer", 4, "Thorough."],
  ]);
  expect((await rate("Assignee", undefined, "")).feedback || undefined).toBeUndefined();
});
