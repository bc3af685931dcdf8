import { sendTaskDigest } from "@server/business/digest";
import { postKavloNotice } from "@server/business/messages";
import { createClock, dayAfter, formatDay } from "@server/store/clock";
import { DEVICE_ID, startTestServer } from "@server/testing";
import { afterEach, expect, test, vi } from "vitest";
import { complianceTasks } from "./complianceTasks";
import { type DailyJob, startDailyJobs } from "./daily";
import { dailyDigest } from "./dailyDigest";
import { invoiceReminders } from "./invoiceReminders";

const server = await startTestServer({ accessTokenSeconds: 365 * 24 * 3600 });
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("a job is done each day from its hour on, for every firm, or at once when the server starts later", async () => {
  await server.openFirm("Broken & Co.", "anil@broken.example");
  const { user } = await server.openFirm("Rao & Co.", "asha@rao.example");
  await server.registerFirm("Waiting LLP", "kavita@waiting.example");
  // 05:58 in India.
  vi.useFakeTimers({ now: Date.parse("2027-01-06T00:28:00Z") });
  vi.spyOn(console, "error").mockImplementation(() => {});
  const run = vi.fn(async (_context: unknown, { id }: { id: string }) => {
    if (id !== user.tenantId) throw new Error("Broken.");
  });
  const context = { ...server.context, clock: createClock(() => Date.now()) };
  const start = () => startDailyJobs(context, [{ at: "06:00", run }]);
  const end = start();
  const timesAfter = async (minutes: number) => {
    await vi.advanceTimersByTimeAsync(minutes * 60_000);
    return run.mock.calls.filter(([, { id }]) => id === user.tenantId).length;
  };
  expect(await timesAfter(1)).toBe(0);
  expect(await timesAfter(1)).toBe(1);
  expect(run).toHaveBeenCalledTimes(2);
  expect(await timesAfter(23 * 60)).toBe(1);
  expect(await timesAfter(60)).toBe(2);
  end();
  expect(await timesAfter(48 * 60)).toBe(2);
  const endAgain = start();
  expect(await timesAfter(0)).toBe(3);
  endAgain();
});

test("what tells people something once a day is told to all of them, also when it broke off before", async () => {
  const { user, call } = await server.openFirm("Rao & Co.", "chitra@rao.example");
  const bina = await server.hire(user, "Employee", "Bina Shah");
  vi.spyOn(console, "error").mockImplementation(() => {});
  let breaksOff = true;
  const tellAll: DailyJob = {
    at: "00:00",
    onceAs: "greeting",
    run: (context, firm) => {
      if (firm.id !== user.tenantId) return;
      postKavloNotice(context, firm, user.id, { body: "Good morning" });
      if (breaksOff) throw new Error("Broken.");
      postKavloNotice(context, firm, bina.user.id, { body: "Good morning" });
    },
  };
  const unread = async () => {
    const end = startDailyJobs(server.context, [tellAll]);
    await new Promise(setImmediate);
    end();
    const lists = [await call("chat.listConversations", {}), await bina.call("chat.listConversations", {})];
    return lists.map(({ items }) => items.find(({ title }) => title === "Kavlo")?.unreadCount);
  };
  expect(await unread()).toEqual([undefined, undefined]);
  breaksOff = false;
  expect(await unread()).toEqual([1, 1]);
  expect(await unread()).toEqual([1, 1]);
});

test("what a client takes and is due this month becomes tasks, once each, if the firm wants that", async () => {
  server.advanceClock((Date.parse("2027-04-05T04:30:00Z") - Date.parse(server.context.clock.now())) / 1000);
  const { call, user, client } = await server.openFirm("Rao & Co.", "bela@rao.example");
  const { user: bina, accessToken } = await server.hire(user, "Employee", "Bina Shah");
  const { id: clientId } = await client("Silk House");
  const { id: former } = await client("Old House");
  await call("clients.update", { id: former, status: "Inactive" });
  await call("clientAssignees.add", { clientId, userId: bina.id, role: "Assignee" });
  for (const frequency of ["Monthly", "Quarterly", "Yearly", "-"] as const) {
    const name = frequency === "-" ? "Notice" : frequency;
    const { id: serviceId } = await call("services.create", { name, category: "GST", frequency });
    const activeFrom = frequency === "Quarterly" ? "2027-05" : "2026-04";
    for (const id of [clientId, former]) {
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
  const switchTasks = (task: boolean) =>
    call("settings.set", { key: "modules.enabled", scope: "tenant", value: { task } });
  await switchTasks(false);
  expect(await runJob()).toEqual([]);
  await switchTasks(true);
  const created = await runJob();
  expect(created.map(({ name }) => name).sort()).toEqual(["Monthly - Mar 2027", "Yearly - FY 2026-27"]);
  const told = () => window.receivedEvents("notify").map(({ notification }) => notification.title);
  await expect.poll(told).toEqual(["2 tasks assigned to you"]);
  window.close();

  // Whoever deleted a task doesn't want it back the next morning, but may still ask for it.
  await call("tasks.delete", { id: created[0].id });
  expect(await runJob()).toHaveLength(1);
  const asked = await call("tasks.generateFromCompliance", { clientId });
  expect(asked.created.map(({ name }) => name)).toEqual([created[0].name]);
  await call("clients.delete", { id: clientId });
  await expect(call("tasks.generateFromCompliance", { clientId })).rejects.toThrow("doesn't exist any more");
});

test("the cards of what is due today come once, from Kavlo, who reads no answers", async () => {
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
  const allOf = async ({ call }: typeof bina) =>
    (await call("chat.listConversations", {})).items.filter(({ title }) => title === "Kavlo");
  const startAgain = async () => {
    const end = startDailyJobs(server.context, [dailyDigest]);
    await new Promise(setImmediate);
    end();
  };
  await startAgain();
  await startAgain();
  const [news, ...others] = await allOf(bina);
  expect(others).toEqual([]);
  expect(news).toMatchObject({
    unreadCount: 1,
    lastMessage: { kind: "system", body: "2 tasks are due today." },
  });
  expect(news.lastMessage?.tasks?.map(({ name }) => name)).toEqual(["GSTR-1", "GSTR-3B"]);
  expect(await allOf(asha)).toEqual([]);
  const answer = { conversationId: news.id, body: "Thank you" };
  await expect(bina.call("chat.sendMessage", answer)).rejects.toThrow("reads no answers");

  // The days on which every client's return is due.
  const many = Array.from({ length: 60 }, (_, index) => `GSTR-3B ${index}`);
  for (const name of many) {
    await asha.call("tasks.create", { clientId, name, startDate: today, targetDate: today });
  }
  const firm = server.context.store.firm(asha.user.tenantId!, { id: null, now: server.context.clock.now });
  const due = firm.list("tasks", { clientId });
  sendTaskDigest(server.context, firm, asha.user.id, due);
  const [{ lastMessage }] = await allOf(asha);
  expect(lastMessage?.body).toContain(`${due.length} tasks are due today. Here are 50 of them.`);
  expect(lastMessage?.tasks).toHaveLength(50);
});

test("an invoice's follow-up is recalled on its day, once, to who is linked to it or else to the Admins", async () => {
  const { call, user, client } = await server.openFirm("Rao & Co.", "reminders@rao.example");
  const bina = await server.hire(user, "Employee", "Bina Shah");
  const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Co." });
  const { id: clientId } = await client("Silk House");
  const today = server.context.clock.today();
  const line = { description: "Audit", quantity: 1, price: 100, taxRatePercent: 18 };
  const bill = { documentType: "invoice", billingOrgId, clientId, issueDate: today } as const;
  const follow = async (dueDate: string, note?: string) => {
    const invoice = await call("invoices.create", { ...bill, dueDate: today, lineItems: [line] });
    const followUp = await call("invoiceFollowUps.create", { invoiceId: invoice.id, dueDate, note });
    return { invoiceId: invoice.id, number: invoice.documentNumber, followUpId: followUp.id };
  };
  const linked = await follow(today, "Call the accountant");
  await call("invoiceUserLinks.add", { invoiceId: linked.invoiceId, userId: bina.user.id });
  const unlinked = await follow(today);
  const done = await follow(today);
  await call("invoiceFollowUps.setCompleted", { id: done.followUpId, completed: true });
  await follow("2031-03-31");

  const newsOf = async (as: typeof call) => {
    const { items } = await as("chat.listConversations", {});
    const news = items.find(({ title }) => title === "Kavlo");
    if (!news) return [];
    const messages = await as("chat.listMessages", { conversationId: news.id });
    return messages.items.map(({ body }) => body);
  };
  const startAgain = async () => {
    const end = startDailyJobs(server.context, [invoiceReminders]);
    await new Promise(setImmediate);
    end();
  };
  const tell = (invoiceReminderToUser: boolean) =>
    call("settings.set", { key: "notification_chat", scope: "tenant", value: { invoiceReminderToUser } });
  await tell(false);
  const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  await invoiceReminders.run(server.context, firm);
  expect(await newsOf(bina.call)).toEqual([]);
  await tell(true);
  await startAgain();
  await startAgain();
  expect(await newsOf(bina.call)).toEqual([
    `Follow up on ${linked.number} of Silk House today: Call the accountant`,
  ]);
  expect(await newsOf(call)).toEqual([`Follow up on ${unlinked.number} of Silk House today.`]);

  // The server is off for two days, and who is linked doesn't see the client any more.
  const missed = await follow(dayAfter(today));
  await call("invoiceUserLinks.add", { invoiceId: missed.invoiceId, userId: bina.user.id });
  const value = { clientAccessRestriction: "assigned" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value });
  server.advanceClock(3 * 24 * 3600);
  await startAgain();
  await startAgain();
  expect((await newsOf(call)).slice(1)).toEqual([
    `Follow up on ${missed.number} of Silk House, due on ${formatDay(dayAfter(today))}.`,
  ]);
});

test("an hour in another year locks nobody out, and what is told once a day neither comes again nor stays away", async () => {
  const { user, call, client, email } = await server.openFirm("Rao & Co.", "clock@rao.example");
  const { id: clientId } = await client("Silk House");
  const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Co." });
  const today = server.context.clock.today();
  const tomorrow = dayAfter(today);
  const line = { description: "Audit", quantity: 1, price: 100, taxRatePercent: 18 };
  for (const day of [today, tomorrow]) {
    await call("tasks.create", {
      clientId,
      name: day,
      startDate: today,
      targetDate: day,
      assigneeIds: [user.id],
    });
    const bill = {
      documentType: "invoice",
      billingOrgId,
      clientId,
      issueDate: today,
      dueDate: today,
    } as const;
    const { id: invoiceId } = await call("invoices.create", { ...bill, lineItems: [line] });
    await call("invoiceFollowUps.create", { invoiceId, dueDate: day, note: day });
  }
  const warned = vi.spyOn(console, "error").mockImplementation(() => {});
  const startAgain = async () => {
    const end = startDailyJobs(server.context, [dailyDigest, invoiceReminders]);
    await new Promise(setImmediate);
    end();
  };
  const news = async () => {
    const { items } = await call("chat.listConversations", {});
    const conversationId = items.find(({ title }) => title === "Kavlo")!.id;
    const messages = await call("chat.listMessages", { conversationId });
    return messages.items.map(({ body, tasks = [] }) => tasks[0]?.name ?? body?.match(/ today: (.*)/)?.[1]);
  };
  await startAgain();
  expect(await news()).toEqual([today, today]);
  expect(warned).not.toHaveBeenCalled();

  const year = 365 * 24 * 3600;
  server.advanceClock(year);
  await startAgain();
  const [[warning]] = warned.mock.calls;
  expect(warning).toContain(formatDay(today));
  expect(warning).toContain(formatDay(dayAfter(today, 365)));
  const asked = { identifierKind: "email", identifier: email, deviceId: DEVICE_ID } as const;
  const askForCode = () => server.callAs()("auth.requestOtp", asked);
  for (let codes = 0; codes < server.context.settings.codesInTenMinutes; codes++) await askForCode();
  await expect(askForCode()).rejects.toThrow("Try again in");

  server.advanceClock(-year);
  await askForCode();
  const known = await news();
  await startAgain();
  expect(await news()).toEqual(known);
  server.advanceClock(24 * 3600);
  await startAgain();
  expect((await news()).slice(known.length)).toEqual([tomorrow, tomorrow]);
  expect(warned).toHaveBeenCalledTimes(1);
});
