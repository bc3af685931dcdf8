import { sendTaskDigest } from "@server/business/digest";
import { postKavloNotice } from "@server/business/messages";
import { createClock, dayAfter, formatDay } from "@server/store/clock";
import { DEVICE_ID, startTestServer } from "@server/testing";
import { afterEach, expect, test, vi } from "vitest";
import { complianceTasks } from "./complianceTasks";
import { dailyDigest } from "./dailyDigest";
import { type DailyJob, startDailyJobs } from "./dailyJobs";
import { invoiceReminders } from "./invoiceReminders";

const server = await startTestServer({ accessTokenSeconds: 365 * 24 * 3600 });
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("a job runs once a day for each active firm from its start time on, or immediately if the server starts later", async () => {
  await server.openFirm("Broken & Co.", "anil@broken.example");
  const { user } = await server.openFirm("Rao & Co.", "asha@rao.example");
  await server.registerFirm("Waiting LLP", "kavita@waiting.example");
  // This is 05:58 in India.
  vi.useFakeTimers({ now: Date.parse("2027-01-06T00:28:00Z") });
  vi.spyOn(console, "error").mockImplementation(() => {});
  const run = vi.fn(async (_context: unknown, { id }: { id: string }) => {
    if (id !== user.tenantId) throw new Error("Broken.");
  });
  const context = { ...server.context, clock: createClock(() => Date.now()) };
  const start = () => startDailyJobs(context, [{ startTime: "06:00", run }]);
  const stop = start();
  const countRunsAfter = async (minutes: number) => {
    await vi.advanceTimersByTimeAsync(minutes * 60_000);
    return run.mock.calls.filter(([, { id }]) => id === user.tenantId).length;
  };
  expect(await countRunsAfter(1)).toBe(0);
  expect(await countRunsAfter(1)).toBe(1);
  expect(run).toHaveBeenCalledTimes(2);
  expect(await countRunsAfter(23 * 60)).toBe(1);
  expect(await countRunsAfter(60)).toBe(2);
  stop();
  expect(await countRunsAfter(48 * 60)).toBe(2);
  const stopAgain = start();
  expect(await countRunsAfter(0)).toBe(3);
  stopAgain();
});

test("if a job fails while it sends messages, its next run sends all of them, and no message is sent twice", async () => {
  const { user, call } = await server.openFirm("Rao & Co.", "chitra@rao.example");
  const bina = await server.hire(user, "Employee", "Bina Shah");
  vi.spyOn(console, "error").mockImplementation(() => {});
  let isFailing = true;
  const sendGreetings: DailyJob = {
    startTime: "00:00",
    completionKey: "greeting",
    run: (context, firm) => {
      if (firm.id !== user.tenantId) return;
      postKavloNotice(context, firm, user.id, { body: "Good morning" });
      if (isFailing) throw new Error("Broken.");
      postKavloNotice(context, firm, bina.user.id, { body: "Good morning" });
    },
  };
  const getUnreadCounts = async () => {
    const stop = startDailyJobs(server.context, [sendGreetings]);
    await new Promise(setImmediate);
    stop();
    const conversationLists = [
      await call("chat.listConversations", {}),
      await bina.call("chat.listConversations", {}),
    ];
    return conversationLists.map(({ items }) => items.find(({ title }) => title === "Kavlo")?.unreadCount);
  };
  expect(await getUnreadCounts()).toEqual([undefined, undefined]);
  isFailing = false;
  expect(await getUnreadCounts()).toEqual([1, 1]);
  expect(await getUnreadCounts()).toEqual([1, 1]);
});

test("tasks of a client's services are created once, in the month in which they are due, if the firm's settings allow it", async () => {
  server.advanceClock((Date.parse("2027-04-05T04:30:00Z") - Date.parse(server.context.clock.now())) / 1000);
  const { call, user, client } = await server.openFirm("Rao & Co.", "bela@rao.example");
  const { user: bina, accessToken } = await server.hire(user, "Employee", "Bina Shah");
  const { id: clientId } = await client("Silk House");
  const { id: inactiveClientId } = await client("Old House");
  await call("clients.update", { id: inactiveClientId, status: "Inactive" });
  await call("clientAssignees.add", { clientId, userId: bina.id, role: "Assignee" });
  for (const frequency of ["Monthly", "Quarterly", "Yearly", "-"] as const) {
    const name = frequency === "-" ? "Notice" : frequency;
    const { id: serviceId } = await call("services.create", { name, category: "GST", frequency });
    const activeFrom = frequency === "Quarterly" ? "2027-05" : "2026-04";
    for (const id of [clientId, inactiveClientId]) {
      const enrollment = { clientId: id, serviceId, enabled: true, activeFrom };
      await call("clientServiceEnrollments.toggle", enrollment);
    }
  }
  const window = await server.connectWindow(accessToken);
  const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  const runJob = async () => {
    await complianceTasks.run(server.context, firm);
    return (await call("tasks.list", {})).items;
  };
  expect(await runJob()).toEqual([]);
  await call("settings.set", { key: "compliance_auto_tasks", scope: "tenant", value: { enabled: true } });
  const setTaskModule = (task: boolean) =>
    call("settings.set", { key: "modules.enabled", scope: "tenant", value: { task } });
  await setTaskModule(false);
  expect(await runJob()).toEqual([]);
  await setTaskModule(true);
  const created = await runJob();
  expect(created.map(({ name }) => name).sort()).toEqual(["Monthly - Mar 2027", "Yearly - FY 2026-27"]);
  const getNotificationTitles = () =>
    window.receivedEvents("notify").map(({ notification }) => notification.title);
  await expect.poll(getNotificationTitles).toEqual(["2 tasks assigned to you"]);
  window.close();

  // The job doesn't create a deleted task again, but a user can.
  await call("tasks.delete", { id: created[0].id });
  expect(await runJob()).toHaveLength(1);
  const requested = await call("tasks.generateFromCompliance", { clientId });
  expect(requested.created.map(({ name }) => name)).toEqual([created[0].name]);
  await call("clients.delete", { id: clientId });
  await expect(call("tasks.generateFromCompliance", { clientId })).rejects.toThrow("doesn't exist any more");
});

test("each staff member receives one message from Kavlo with the tasks that are due today, and can't answer it", async () => {
  const asha = await server.openFirm("Rao & Co.", "digest@rao.example");
  const bina = await server.hire(asha.user, "Employee", "Bina Shah");
  const { id: clientId } = await asha.client("Silk House");
  const today = server.context.clock.today();
  for (const [name, targetDate] of [
    ["GSTR-1", today],
    ["GSTR-3B", today],
    ["Audit", "2031-03-31"],
    ["Done", today],
  ]) {
    const task = { clientId, name, startDate: today, targetDate, assigneeIds: [bina.user.id] };
    const { id } = await asha.call("tasks.create", task);
    if (name === "Done") await asha.call("tasks.updateStatus", { id, status: "Completed" });
  }
  const getKavloConversations = async ({ call }: typeof bina) =>
    (await call("chat.listConversations", {})).items.filter(({ title }) => title === "Kavlo");
  const restartJobs = async () => {
    const stop = startDailyJobs(server.context, [dailyDigest]);
    await new Promise(setImmediate);
    stop();
  };
  await restartJobs();
  await restartJobs();
  const [conversation, ...otherConversations] = await getKavloConversations(bina);
  expect(otherConversations).toEqual([]);
  expect(conversation).toMatchObject({
    unreadCount: 1,
    lastMessage: { kind: "system", body: "2 tasks are due today." },
  });
  expect(conversation.lastMessage?.tasks?.map(({ name }) => name)).toEqual(["GSTR-1", "GSTR-3B"]);
  expect(await getKavloConversations(asha)).toEqual([]);
  const answer = { conversationId: conversation.id, body: "Thank you" };
  await expect(bina.call("chat.sendMessage", answer)).rejects.toThrow("You can't reply here");

  // On some days, the returns of all clients are due.
  const taskNames = Array.from({ length: 60 }, (_, index) => `GSTR-3B ${index}`);
  for (const name of taskNames) {
    await asha.call("tasks.create", { clientId, name, startDate: today, targetDate: today });
  }
  const firm = server.context.store.firm(asha.user.tenantId!, { id: null, now: server.context.clock.now });
  const dueTasks = firm.list("tasks", { clientId });
  sendTaskDigest(server.context, firm, asha.user.id, dueTasks);
  const [{ lastMessage }] = await getKavloConversations(asha);
  expect(lastMessage?.body).toContain(`${dueTasks.length} tasks are due today. Here are the first 50.`);
  expect(lastMessage?.tasks).toHaveLength(50);
});

test("the reminder to follow up on an invoice is sent once, to the linked staff members or otherwise to the Admins", async () => {
  const { call, user, client } = await server.openFirm("Rao & Co.", "reminders@rao.example");
  const bina = await server.hire(user, "Employee", "Bina Shah");
  const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Co." });
  const { id: clientId } = await client("Silk House");
  const today = server.context.clock.today();
  const lineItem = { description: "Audit", quantity: 1, price: 100, taxRatePercent: 18 };
  const invoiceFields = { documentType: "invoice", billingOrgId, clientId, issueDate: today } as const;
  const addInvoiceToFollowUp = async (dueDate: string, note?: string) => {
    const invoice = await call("invoices.create", {
      ...invoiceFields,
      dueDate: today,
      lineItems: [lineItem],
    });
    const followUp = await call("invoiceFollowUps.create", { invoiceId: invoice.id, dueDate, note });
    return { invoiceId: invoice.id, number: invoice.documentNumber, followUpId: followUp.id };
  };
  const linked = await addInvoiceToFollowUp(today, "Call the accountant");
  await call("invoiceUserLinks.add", { invoiceId: linked.invoiceId, userId: bina.user.id });
  const unlinked = await addInvoiceToFollowUp(today);
  const done = await addInvoiceToFollowUp(today);
  await call("invoiceFollowUps.setCompleted", { id: done.followUpId, completed: true });
  await addInvoiceToFollowUp("2031-03-31");

  const getKavloMessages = async (as: typeof call) => {
    const { items } = await as("chat.listConversations", {});
    const conversation = items.find(({ title }) => title === "Kavlo");
    if (!conversation) return [];
    const messages = await as("chat.listMessages", { conversationId: conversation.id });
    return messages.items.map(({ body }) => body);
  };
  const restartJobs = async () => {
    const stop = startDailyJobs(server.context, [invoiceReminders]);
    await new Promise(setImmediate);
    stop();
  };
  const setReminders = (invoiceReminderToUser: boolean) =>
    call("settings.set", { key: "notification_chat", scope: "tenant", value: { invoiceReminderToUser } });
  await setReminders(false);
  const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  await invoiceReminders.run(server.context, firm);
  expect(await getKavloMessages(bina.call)).toEqual([]);
  await setReminders(true);
  await restartJobs();
  await restartJobs();
  expect(await getKavloMessages(bina.call)).toEqual([
    `Follow up on ${linked.number} of Silk House today: Call the accountant`,
  ]);
  expect(await getKavloMessages(call)).toEqual([`Follow up on ${unlinked.number} of Silk House today.`]);

  // The server was off for two days, and the linked staff member can't see the client any more.
  const missed = await addInvoiceToFollowUp(dayAfter(today));
  await call("invoiceUserLinks.add", { invoiceId: missed.invoiceId, userId: bina.user.id });
  const value = { clientAccessRestriction: "assigned" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value });
  server.advanceClock(3 * 24 * 3600);
  await restartJobs();
  await restartJobs();
  expect((await getKavloMessages(call)).slice(1)).toEqual([
    `Follow up on ${missed.number} of Silk House, due on ${formatDay(dayAfter(today))}.`,
  ]);
});

test("after the server's clock was wrong by a year, users can sign in, and daily messages are neither repeated nor missed", async () => {
  const { user, call, client, email } = await server.openFirm("Rao & Co.", "clock@rao.example");
  const { id: clientId } = await client("Silk House");
  const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Co." });
  const today = server.context.clock.today();
  const tomorrow = dayAfter(today);
  const lineItem = { description: "Audit", quantity: 1, price: 100, taxRatePercent: 18 };
  for (const day of [today, tomorrow]) {
    await call("tasks.create", {
      clientId,
      name: day,
      startDate: today,
      targetDate: day,
      assigneeIds: [user.id],
    });
    const invoiceFields = {
      documentType: "invoice",
      billingOrgId,
      clientId,
      issueDate: today,
      dueDate: today,
    } as const;
    const { id: invoiceId } = await call("invoices.create", { ...invoiceFields, lineItems: [lineItem] });
    await call("invoiceFollowUps.create", { invoiceId, dueDate: day, note: day });
  }
  const consoleError = vi.spyOn(console, "error").mockImplementation(() => {});
  const restartJobs = async () => {
    const stop = startDailyJobs(server.context, [dailyDigest, invoiceReminders]);
    await new Promise(setImmediate);
    stop();
  };
  const getMessages = async () => {
    const { items } = await call("chat.listConversations", {});
    const conversationId = items.find(({ title }) => title === "Kavlo")!.id;
    const messages = await call("chat.listMessages", { conversationId });
    return messages.items.map(({ body, tasks = [] }) => tasks[0]?.name ?? body?.match(/ today: (.*)/)?.[1]);
  };
  await restartJobs();
  expect(await getMessages()).toEqual([today, today]);
  expect(consoleError).not.toHaveBeenCalled();

  const yearSeconds = 365 * 24 * 3600;
  server.advanceClock(yearSeconds);
  await restartJobs();
  const [[warning]] = consoleError.mock.calls;
  expect(warning).toContain(formatDay(today));
  expect(warning).toContain(formatDay(dayAfter(today, 365)));
  const codeRequest = { identifierKind: "email", identifier: email, deviceId: DEVICE_ID } as const;
  const requestCode = () => server.callAs()("auth.requestOtp", codeRequest);
  for (let codes = 0; codes < server.context.settings.codesInTenMinutes; codes++) await requestCode();
  await expect(requestCode()).rejects.toThrow("Try again in");

  server.advanceClock(-yearSeconds);
  await requestCode();
  const messagesBefore = await getMessages();
  await restartJobs();
  expect(await getMessages()).toEqual(messagesBefore);
  server.advanceClock(24 * 3600);
  await restartJobs();
  expect((await getMessages()).slice(messagesBefore.length)).toEqual([tomorrow, tomorrow]);
  expect(consoleError).toHaveBeenCalledTimes(1);
});
