import { setTimeout } from "node:timers/promises";
import { openMailServer } from "@server/demo/mail/openMailServer";
import { createTimeoutError } from "@server/mail/mailErrors";
import { dayAfter } from "@server/store/clock";
import { startTestServer } from "@server/testing";
import { simpleParser } from "mailparser";
import { afterAll, expect, test, vi } from "vitest";
import { GMAIL } from "@/contract/constants/emailAccounts";
import type { Input } from "@/contract/registry";

const mail = await openMailServer();
afterAll(mail.close);
const server = await startTestServer({ accessTokenSeconds: 365 * 24 * 3600, mailHosts: mail.hosts });
const PASSWORD = "abcdefghijklmnop";
const DAY = 24 * 3600;

/** Waits a moment after the start, so that a test notices mails that shouldn't be sent. */
async function restartAfterDays(days: number): Promise<void> {
  server.advanceClock(days * DAY);
  // Without this failing request, the next one would still use a connection to the stopped server.
  await server.restart(() => expect(fetch(server.address)).rejects.toThrow());
  await setTimeout(50);
}

/** Opens a firm with a client, a second staff member, and functions to publish agents and read their history. */
async function openFirmWithAgents(email: string) {
  const asha = await server.openFirm("Rao & Co.", email);
  const bina = await server.hire(asha.user, "Employee", "Bina Shah");
  const { id: clientId } = await asha.client("Silk House", { email: `office.${email}` });
  const { call } = asha;
  const publishAgent = async (
    triggerEvent: string,
    recipientRoles: Input<"agentRules.create">["recipientRoles"],
    body = "Dear {{recipient_name}}",
  ) => {
    const module = triggerEvent.split(".")[0] as "task";
    const message = { subject: "{{task_name}}: {{client_name}}", body };
    const delivery = { channel: "email", timing: "immediate" } as const;
    const { id } = await call("agentRules.create", {
      ...message,
      ...delivery,
      module,
      triggerEvent,
      recipientRoles,
    });
    await call("agentRules.setStatus", { id, status: "published" });
    return id;
  };
  const createTask = (name: string, fields: Partial<Input<"tasks.create">> = {}) => {
    const startDate = server.context.clock.today();
    return call("tasks.create", { clientId, name, startDate, assigneeIds: [bina.user.id], ...fields });
  };
  const getFirm = () =>
    server.context.store.firm(asha.user.tenantId!, { id: null, now: server.context.clock.now });
  /** Oldest entry first. Reads the store, because requests can fail while the server restarts. */
  const readHistory = () =>
    [...getFirm().list("agentFireLog")].reverse().map((entry) => {
      const { entityLabel, status, recipientCount, errorMessage } = entry;
      return [entityLabel, status, recipientCount, ...(errorMessage ? [errorMessage] : [])];
    });
  /** Returns "sending" until all mails are sent. */
  const readFinishedHistory = () => (getFirm().list("agentFirings").length > 0 ? "sending" : readHistory());
  const expectHistory = (...entries: unknown[][]) => expect.poll(readFinishedHistory).toEqual(entries);
  /** Creates a mailbox for the firm's owner and connects it. */
  const connectMailbox = async (password = PASSWORD) => {
    const emailAddress = `box.${email}`;
    mail.state.createMailbox(emailAddress, password);
    await asha.call("emailAccounts.connect", { emailAddress, password, ...GMAIL });
    return emailAddress;
  };
  const clientMailbox = mail.state.createMailbox(`office.${email}`, PASSWORD);
  const listClientMails = () => [...clientMailbox.folders[0].mails.values()].map(({ part }) => part);
  return {
    ...asha,
    bina,
    clientId,
    publishAgent,
    createTask,
    readHistory,
    readFinishedHistory,
    expectHistory,
    connectMailbox,
    listClientMails,
  };
}

test("an agent sends each recipient their own mail about a completed task, while it is switched on", async () => {
  const { call, publishAgent, createTask, expectHistory, bina } =
    await openFirmWithAgents("asha@rao.example");
  const id = await publishAgent("task.completed", ["assignee", "client"]);
  const complete = async (name: string) =>
    call("tasks.updateStatus", { id: (await createTask(name)).id, status: "Completed" });
  await complete("GSTR-1");
  await expectHistory(["GSTR-1", "success", 2]);
  const [firstMail, secondMail] = server.lastMessages(2);
  expect(firstMail).toMatch(
    new RegExp(`To: ${bina.email}.*Subject: GSTR-1: Silk House.*Dear Bina Shah`, "s"),
  );
  expect(secondMail).toMatch(/To: office\.asha@rao\.example.*Dear Silk House/s);
  const [entry] = (await call("agentFireLog.list", { module: "task" })).items;
  expect(entry).toMatchObject({ clientName: "Silk House", ruleLabel: "Task Completed → Assignee, Client" });
  const [rule] = (await call("agentRules.list", {})).items;
  expect(rule.lastTriggeredAt).toBe(entry.createdAt);

  await call("agentRules.setStatus", { id, status: "paused" });
  await complete("While it was off");
  await call("agentRules.setStatus", { id, status: "published" });
  await complete("GSTR-3B");
  await expectHistory(["GSTR-1", "success", 2], ["GSTR-3B", "success", 2]);
});

test("agents are triggered when a staff member is removed from a task or mentioned in a comment", async () => {
  const { call, publishAgent, createTask, expectHistory, bina, user, clientId } =
    await openFirmWithAgents("people@rao.example");
  await publishAgent("task.unassigned", ["assignee"], "{{assignee_name}} was taken off by {{sender_name}}");
  await publishAgent("task.commentTagged", ["creator"], "{{comment}}");
  const { id } = await createTask("Audit");
  // The creator isn't assigned to the client any more, but still gets mails about this task, because they may see it.
  const assignment = await call("clientAssignees.add", { clientId, userId: user.id, role: "Assignee" });
  await call("clientAssignees.remove", { id: assignment.id });
  const sentEntry = ["Audit", "success", 1];
  await call("taskComments.create", { taskId: id, body: "Ask @Nobody" });
  await call("taskComments.create", { taskId: id, body: "Ask @Bina Shah about {{firm_name}}" });
  await expectHistory(sentEntry);
  expect(server.lastMessage()).toContain("Ask @Bina Shah about {{firm_name}}");
  await call("tasks.updateAssignment", { id, assigneeIds: [user.id] });
  await expectHistory(sentEntry, sentEntry);
  expect(server.lastMessage()).toMatch(
    new RegExp(`To: ${bina.email}.*Bina Shah was taken off by Asha Rao`, "s"),
  );
  // A staff member who has left the firm gets no mail.
  await call("tasks.updateAssignment", { id, assigneeIds: [bina.user.id] });
  await expectHistory(sentEntry, sentEntry, sentEntry);
  await call("team.delete", { id: bina.user.id });
  await expectHistory(sentEntry, sentEntry, sentEntry, [
    "Audit",
    "skipped",
    0,
    "No mail was sent, because there was no recipient.",
  ]);
});

test("assignees get no mails about a task that was added for a past period", async () => {
  const { call, publishAgent, expectHistory, clientId, email, bina } =
    await openFirmWithAgents("past@rao.example");
  await publishAgent("task.created", ["assignee", "admin"]);
  await publishAgent("task.overdue", ["assignee"]);
  const service = { name: "GSTR-3B", category: "GST", frequency: "Monthly", targetDueDay: 20 } as const;
  const { id: serviceId } = await call("services.create", service);
  server.advanceClock(60 * DAY);
  const callLater = server.callAs((await server.signIn(email)).accessToken);
  const startDate = server.context.clock.today();
  const addPeriodTask = (monthsAgo: number) => {
    const first = Date.UTC(Number(startDate.slice(0, 4)), Number(startDate.slice(5, 7)) - 1 - monthsAgo);
    const periodKey = new Date(first).toISOString().slice(0, 7);
    const task = { clientId, serviceId, periodKey, startDate, assigneeIds: [bina.user.id] };
    return callLater("tasks.generateForPeriod", task);
  };
  const olderTask = await addPeriodTask(2);
  const { id, name } = await addPeriodTask(1);
  const creationEntries = [
    [olderTask.name, "success", 1],
    [name, "success", 2],
  ];
  await expectHistory(...creationEntries);
  await callLater("tasks.updateStatus", { id, status: "Completed" });
  await restartAfterDays(1);
  await expectHistory(...creationEntries, [
    olderTask.name,
    "skipped",
    0,
    "No mail was sent, because there was no recipient.",
  ]);
});

test("the history shows why an agent couldn't send a mail", async () => {
  const { call, publishAgent, createTask, expectHistory, clientId } =
    await openFirmWithAgents("silent@rao.example");
  const id = await publishAgent("task.created", ["client"]);
  const set = (key: string, value: object) => call("settings.set", { key, scope: "tenant", value });
  await call("clients.update", { id: clientId, email: null });
  await createTask("One");
  const expectedEntries: unknown[][] = [["One", "skipped", 0, "Silk House has no e-mail address."]];
  await expectHistory(...expectedEntries);

  await call("agentRules.update", { id, recipientRoles: ["client", "assignee"] });
  await createTask("Two");
  expectedEntries.push(["Two", "partial", 1, "Silk House has no e-mail address."]);
  await expectHistory(...expectedEntries);

  await call("agentRules.update", { id, body: "" });
  await createTask("Three");
  expectedEntries.push(["Three", "skipped", 0, "This agent has no message yet."]);
  await expectHistory(...expectedEntries);

  await call("agentRules.update", { id, body: "Hello" });
  await set("modules.enabled", { agents: false });
  await createTask("Without agents");
  // Gives the server time to read the log entry before the module is enabled again.
  await setTimeout(50);
  await set("modules.enabled", { agents: true });
  await set("notification_chat", { taskEmailEnabled: false });
  await createTask("Four");
  expectedEntries.push(["Four", "skipped", 0, "Mails about tasks are switched off in the settings."]);
  await expectHistory(...expectedEntries);
});

test("waiting mails aren't sent once their agent has another event, is switched off, or its module is disabled", async () => {
  const { call, publishAgent, createTask, expectHistory } = await openFirmWithAgents("waiting@rao.example");
  const { sendServerMail } = server.context;
  const expectedEntries: unknown[][] = [];
  /** Runs `change` while the agent sends the first of its mails. */
  async function whileWriting(name: string, change: (id: string) => Promise<unknown>, reached: number) {
    const id = await publishAgent("task.created", ["client", "assignee"]);
    let continueSending = () => {};
    const sendCalls = vi.spyOn(server.context, "sendServerMail").mockImplementation(async (mail) => {
      await new Promise<void>((resolve) => {
        continueSending = resolve;
      });
      await sendServerMail(mail);
    });
    await createTask(name);
    await createTask("Waiting");
    await expect.poll(() => sendCalls.mock.calls.length).toBe(1);
    await change(id);
    sendCalls.mockRestore();
    continueSending();
    expectedEntries.push([name, "success", reached]);
    await expectHistory(...expectedEntries);
    await call("agentRules.delete", { id });
  }
  await whileWriting("One", (id) => call("agentRules.update", { id, triggerEvent: "task.completed" }), 2);
  await whileWriting("Two", (id) => call("agentRules.setStatus", { id, status: "paused" }), 1);
  const withoutTasks = { key: "modules.enabled", scope: "tenant", value: { task: false } } as const;
  await whileWriting("Three", () => call("settings.set", withoutTasks), 2);
});

test("an agent sends from its owner's mailbox, and mails that can't be sent now wait without delaying others", async () => {
  const {
    publishAgent,
    createTask,
    readHistory,
    readFinishedHistory,
    expectHistory,
    user,
    connectMailbox,
    listClientMails,
  } = await openFirmWithAgents("post@rao.example");
  const emailAddress = await connectMailbox();
  const signInCalls = vi.spyOn(mail.state, "signIn");
  await publishAgent("task.created", ["client", "assignee"]);
  await createTask("One");
  await expectHistory(["One", "success", 2]);
  expect(signInCalls).toHaveBeenCalledTimes(1);
  const [{ headerText, body }] = listClientMails();
  expect(await simpleParser(headerText + body)).toMatchObject({
    from: { value: [{ name: "Rao & Co.", address: emailAddress }] },
    subject: "One: Silk House",
    text: "Dear Silk House\n",
  });

  // Mails wait for the new password. More attempts with the old one could lock the account.
  mail.state.createMailbox(emailAddress, "anotherpassword1");
  const refused = expect.stringMatching(/refused the password .* will try to send this mail again/);
  for (const name of ["Two", "Three"]) {
    await restartAfterDays(0);
    await createTask(name);
    await expect.poll(readHistory).toContainEqual([name, "failed", 0, refused]);
  }
  expect(signInCalls).toHaveBeenCalledTimes(2);
  await connectMailbox("anotherpassword1");
  await createTask("Four");
  await expect.poll(readFinishedHistory).toHaveLength(4);
  for (const name of ["Two", "Three", "Four"])
    expect(readFinishedHistory()).toContainEqual([name, "success", 2]);

  // Mails from the blocked mailbox wait, but those of another agent are sent.
  const dev = await server.hire(user, "Admin", "Dev Rao");
  const other = await dev.call("agentRules.create", {
    module: "task",
    triggerEvent: "task.created",
    recipientRoles: ["creator"],
    channel: "email",
    timing: "immediate",
    subject: "{{task_name}}",
    body: "From the outbox",
  });
  await dev.call("agentRules.setStatus", { id: other.id, status: "published" });
  const sendCalls = vi
    .spyOn(server.context.externalServices.mailboxes, "send")
    .mockRejectedValue(createTimeoutError(emailAddress));
  for (const name of ["Five", "Six"]) {
    await createTask(name);
    await expect
      .poll(server.lastMessage)
      .toMatch(new RegExp(`Reply-To: ${dev.email}.*Subject: ${name}.*From the outbox`, "s"));
  }
  expect(readFinishedHistory()).toBe("sending");
  expect(sendCalls).toHaveBeenCalledTimes(1);
  sendCalls.mockRestore();
  await restartAfterDays(0);
  for (const name of ["Five", "Six"])
    await expect.poll(readFinishedHistory).toContainEqual([name, "success", 2]);
});

test.each([
  ["", "421 4.7.0 Too many connections", 1],
  ["AUTH", "454 4.7.0 Too many logins", 1],
  ["MAIL", "550 5.7.1 Daily mail quota exceeded", 1],
  ["DATA", "550 5.4.5 Enough for today", 1],
  ["RCPT TO:<office", "452 4.2.2 Mailbox full", 1],
  ["RCPT TO:<office", "550 5.1.1 Nobody has this address", 0],
  ["RCPT TO:<office", "552 5.2.2 The mailbox is over its quota", 0],
])(
  "if the mail server replies to %j with %j today, the reminder is sent %d times later",
  async (command, answer, times) => {
    const email = `put.off${mail.state.mailboxes.size}@rao.example`;
    const { call, publishAgent, createTask, readHistory, clientId, connectMailbox, listClientMails } =
      await openFirmWithAgents(email);
    await connectMailbox();
    await publishAgent("license.expiringSoon", ["client"]);
    await publishAgent("task.created", ["assignee"]);
    const expiryDate = dayAfter(server.context.clock.today(), 10);
    await call("licenses.create", { clientId, licenseName: "Trade licence", expiryDate });
    mail.state.errorReplies.set(command, answer);
    await restartAfterDays(0);
    const reason = expect.stringContaining(answer.slice(10));
    await expect.poll(readHistory).toEqual([["Trade licence", "failed", 0, reason]]);
    // If only one recipient is refused, other mails are still sent.
    await createTask("Audit");
    if (command.startsWith("RCPT")) await expect.poll(readHistory).toContainEqual(["Audit", "success", 1]);

    await restartAfterDays(1);
    mail.state.errorReplies.clear();
    for (const _ of ["tomorrow", "the day after"]) {
      await restartAfterDays(1);
      await expect.poll(listClientMails).toHaveLength(times);
    }
    expect(listClientMails()).toHaveLength(times);
    await expect.poll(readHistory).toContainEqual(["Audit", "success", 1]);
  },
);

test("the history still shows mails that were sent before their task was deleted", async () => {
  const { call, publishAgent, createTask, readHistory, expectHistory, connectMailbox, bina } =
    await openFirmWithAgents("halfway@rao.example");
  await connectMailbox();
  await publishAgent("task.created", ["client", "assignee"]);
  mail.state.errorReplies.set(`RCPT TO:<${bina.email}`, "451 4.7.1 Come back later");
  const { id } = await createTask("Audit");
  await expect
    .poll(readHistory)
    .toEqual([["Audit", "partial", 1, expect.stringContaining("will try to send this mail again")]]);
  await call("tasks.delete", { id });
  await restartAfterDays(0);
  await expectHistory([
    "Audit",
    "partial",
    1,
    expect.stringMatching(/Come back later". Try again in a while.$/),
  ]);
  mail.state.errorReplies.clear();
});

test("an agent that was switched on while the server's clock was ahead works immediately", async () => {
  const { publishAgent, createTask, expectHistory } = await openFirmWithAgents("ahead@rao.example");
  server.advanceClock(3 * DAY);
  await publishAgent("task.created", ["assignee"]);
  await publishAgent("task.overdue", ["assignee"]);
  server.advanceClock(-3 * DAY);
  await createTask("GSTR-1", { targetDate: server.context.clock.today() });
  await expectHistory(["GSTR-1", "success", 1]);
  await restartAfterDays(1);
  await expectHistory(["GSTR-1", "success", 1], ["GSTR-1", "success", 1]);
});

test("agents send each mail exactly once, also after a crash of the server and on the next days", async () => {
  const { call, publishAgent, createTask, readFinishedHistory, client, clientId } =
    await openFirmWithAgents("late@rao.example");
  const today = server.context.clock.today();
  await createTask("Late for long", { targetDate: "2026-11-30" });
  await createTask("Due today", { targetDate: today });
  await publishAgent("task.overdue", ["assignee"]);
  await publishAgent("dsc.expiringSoon", ["client"]);
  await publishAgent("task.completed", ["assignee"]);
  const dsc = { clientId, dscType: "Client DSC", dscClass: "Class 3" } as const;
  const expiryDate = dayAfter(today, 10);
  await call("dsc.create", { ...dsc, displayId: "D-1", holderName: "Meera Pillai", expiryDate });
  await call("dsc.create", { ...dsc, displayId: "D-2", holderName: "Old Holder", expiryDate: "2026-12-01" });
  const former = await client("Old House", { email: "old@house.example" });
  await call("dsc.create", { ...dsc, clientId: former.id, displayId: "D-3", holderName: "Left", expiryDate });
  await call("clients.update", { id: former.id, status: "Inactive" });
  const { id } = await createTask("GSTR-1");
  // As if the server had crashed before it read the log entry.
  server.context.store.onEntry = () => {};
  await call("tasks.updateStatus", { id, status: "Completed" });

  const expectAfterDays = async (days: number, ...expectedEntries: string[]) => {
    await restartAfterDays(days);
    await expect
      .poll(() => [...readFinishedHistory()].sort())
      .toEqual(expectedEntries.map((name) => [name, "success", 1]));
  };
  await expectAfterDays(0, "DSC of Meera Pillai", "GSTR-1");
  const all = ["DSC of Meera Pillai", "Due today", "GSTR-1"];
  await expectAfterDays(1, ...all);
  await expectAfterDays(0, ...all);
  await expectAfterDays(1, ...all);
});

test("a user who can't see all tasks can read task agents and switch them off, but not change them", async () => {
  const { call, publishAgent, bina } = await openFirmWithAgents("sight@rao.example");
  const id = await publishAgent("task.commentTagged", ["manager"]);
  const grants = (["view", "create", "edit"] as const).map(
    (action) => ({ module: "agents", action, effect: "grant", scope: "all" }) as const,
  );
  await call("permissionOverrides.update", { id: bina.user.id, overrides: grants });
  const listRules = () => bina.call("agentRules.list", { module: "task" });
  const add = (module: "task" | "dsc") =>
    bina.call("agentRules.create", {
      ...{ module, triggerEvent: "dsc.expiringSoon", channel: "email", timing: "immediate" },
      recipientRoles: ["assignee"],
    });
  expect((await listRules()).whyReadOnly).toContain("Only users who can see all tasks");
  for (const change of [
    () => add("task"),
    () => bina.call("agentRules.update", { id, recipientRoles: ["creator"] }),
    () => bina.call("agentRules.setStatus", { id, status: "published" }),
  ]) {
    await expect(change()).rejects.toThrow("all tasks");
  }
  await bina.call("agentRules.setStatus", { id, status: "paused" });
  // By default, every user may see all clients.
  const { id: dscId } = await add("dsc");
  await expect(bina.call("agentRules.update", { id: dscId, module: "task" })).rejects.toThrow("all tasks");
  const all = { module: "task", action: "view", effect: "grant", scope: "all" } as const;
  await call("permissionOverrides.update", { id: bina.user.id, overrides: [...grants, all] });
  expect(await listRules()).not.toHaveProperty("whyReadOnly");
  await bina.call("agentRules.setStatus", { id, status: "published" });
});

test("an agent sends from the server's own address once its author can't change agents any more", async () => {
  const { call, createTask, expectHistory, user } = await openFirmWithAgents("author@rao.example");
  const dev = await server.hire(user, "Admin", "Dev Rao");
  const [emailAddress, password] = ["dev.rao@rao.example", "abcdefghijklmnop"];
  mail.state.createMailbox(emailAddress, password);
  const clientMailbox = mail.state.createMailbox("office.author@rao.example", password);
  await dev.call("emailAccounts.connect", { emailAddress, password, ...GMAIL });
  const { id } = await dev.call("agentRules.create", {
    ...{ module: "task", triggerEvent: "task.created", recipientRoles: ["client"] },
    ...{ channel: "email", timing: "immediate", subject: "{{task_name}}", body: "Begun" },
  });
  await dev.call("agentRules.setStatus", { id, status: "published" });
  await createTask("One");
  await expectHistory(["One", "success", 1]);
  expect(clientMailbox.folders[0].mails.size).toBe(1);
  await call("team.update", { id: dev.user.id, role: "Employee" });
  await createTask("Two");
  await expectHistory(["One", "success", 1], ["Two", "success", 1]);
  expect(clientMailbox.folders[0].mails.size).toBe(1);
  expect(server.lastMessage()).toContain("Subject: Two");
});

test("a postponed reminder is cancelled once the record doesn't need it any more", async () => {
  const { call, publishAgent, readHistory, expectHistory, clientId, connectMailbox } =
    await openFirmWithAgents("rests@rao.example");
  await connectMailbox();
  await publishAgent("license.expiringSoon", ["client"]);
  const expiryDate = dayAfter(server.context.clock.today(), 10);
  const { id } = await call("licenses.create", { clientId, licenseName: "Trade licence", expiryDate });
  mail.state.errorReplies.set("MAIL", "550 5.4.5 Enough for today");
  await restartAfterDays(1);
  await expect
    .poll(readHistory)
    .toEqual([["Trade licence", "failed", 0, expect.stringContaining("will try to send this mail again")]]);
  mail.state.errorReplies.clear();
  await call("licenses.update", { id, expiryDate: dayAfter(expiryDate, 400) });
  await restartAfterDays(1);
  await expectHistory([
    "Trade licence",
    "failed",
    0,
    expect.not.stringContaining("will try to send this mail again"),
  ]);
});
