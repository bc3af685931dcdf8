import { setTimeout } from "node:timers/promises";
import { openMailServer } from "@server/demo/mail/openMailServer";
import { tooSlow } from "@server/mail/failures";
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

/** Starts the server again, so many days later, with time for what should not be sent. */
async function startLater(days: number): Promise<void> {
  server.advanceClock(days * DAY);
  // Whoever asks meanwhile notices that his connection has ended.
  await server.restart(() => expect(fetch(server.address)).rejects.toThrow());
  await setTimeout(50);
}

/** A firm with a client, a colleague, and a way to see what its agents did. */
async function open(email: string) {
  const asha = await server.openFirm("Rao & Co.", email);
  const bina = await server.hire(asha.user, "Employee", "Bina Shah");
  const { id: clientId } = await asha.client("Silk House", { email: `office.${email}` });
  const { call } = asha;
  const agent = async (
    triggerEvent: string,
    recipientRoles: Input<"agentRules.create">["recipientRoles"],
    body = "Dear {{recipient_name}}",
  ) => {
    const module = triggerEvent.split(".")[0] as "task";
    const message = { subject: "{{task_name}}: {{client_name}}", body };
    const how = { channel: "email", timing: "immediate" } as const;
    const { id } = await call("agentRules.create", {
      ...message,
      ...how,
      module,
      triggerEvent,
      recipientRoles,
    });
    await call("agentRules.setStatus", { id, status: "published" });
    return id;
  };
  const task = (name: string, fields: Partial<Input<"tasks.create">> = {}) => {
    const startDate = server.context.clock.today();
    return call("tasks.create", { clientId, name, startDate, assigneeIds: [bina.user.id], ...fields });
  };
  const records = () =>
    server.context.store.firm(asha.user.tenantId!, { id: null, now: server.context.clock.now });
  /** What the agents' log says, oldest first. It is read past the connections, which a restart ends. */
  const written = () =>
    [...records().list("agentFireLog")].reverse().map((entry) => {
      const { entityLabel, status, recipientCount, errorMessage } = entry;
      return [entityLabel, status, recipientCount, ...(errorMessage ? [errorMessage] : [])];
    });
  /** The same once all is sent. */
  const history = () => (records().list("agentFirings").length > 0 ? "sending" : written());
  const tells = (...entries: unknown[][]) => expect.poll(history).toEqual(entries);
  /** Opens mailboxes for the owner, who connects his, and for the client. */
  const connect = async (password = PASSWORD) => {
    const emailAddress = `box.${email}`;
    mail.state.createMailbox(emailAddress, password);
    await asha.call("emailAccounts.connect", { emailAddress, password, ...GMAIL });
    return emailAddress;
  };
  const clientsBox = mail.state.createMailbox(`office.${email}`, PASSWORD);
  const clientsMails = () => [...clientsBox.folders[0].mails.values()].map(({ part }) => part);
  return { ...asha, bina, clientId, agent, task, written, history, tells, connect, clientsMails };
}

test("who is to know of a completed task has a mail of his own, while the agent is on", async () => {
  const { call, agent, task, tells, bina } = await open("asha@rao.example");
  const id = await agent("task.completed", ["assignee", "client"]);
  const complete = async (name: string) =>
    call("tasks.updateStatus", { id: (await task(name)).id, status: "Completed" });
  await complete("GSTR-1");
  await tells(["GSTR-1", "success", 2]);
  const [one, other] = server.lastMessages(2);
  expect(one).toMatch(new RegExp(`To: ${bina.email}.*Subject: GSTR-1: Silk House.*Dear Bina Shah`, "s"));
  expect(other).toMatch(/To: office\.asha@rao\.example.*Dear Silk House/s);
  const [entry] = (await call("agentFireLog.list", { module: "task" })).items;
  expect(entry).toMatchObject({ clientName: "Silk House", ruleLabel: "Task Completed → Assignee, Client" });
  const [rule] = (await call("agentRules.list", {})).items;
  expect(rule.lastTriggeredAt).toBe(entry.createdAt);

  await call("agentRules.setStatus", { id, status: "paused" });
  await complete("While it was off");
  await call("agentRules.setStatus", { id, status: "published" });
  await complete("GSTR-3B");
  await tells(["GSTR-1", "success", 2], ["GSTR-3B", "success", 2]);
});

test("a colleague who is taken off a task, or named in a comment, sets agents off", async () => {
  const { call, agent, task, tells, bina, user, clientId } = await open("people@rao.example");
  await agent("task.unassigned", ["assignee"], "{{assignee_name}} was taken off by {{sender_name}}");
  await agent("task.commentTagged", ["creator"], "{{comment}}");
  const { id } = await task("Audit");
  // Whoever hands his client over still hears of what he has added there, as long as he sees it.
  const assignment = await call("clientAssignees.add", { clientId, userId: user.id, role: "Assignee" });
  await call("clientAssignees.remove", { id: assignment.id });
  const sent = ["Audit", "success", 1];
  await call("taskComments.create", { taskId: id, body: "Ask @Nobody" });
  await call("taskComments.create", { taskId: id, body: "Ask @Bina Shah about {{firm_name}}" });
  await tells(sent);
  expect(server.lastMessage()).toContain("Ask @Bina Shah about {{firm_name}}");
  await call("tasks.updateAssignment", { id, assigneeIds: [user.id] });
  await tells(sent, sent);
  expect(server.lastMessage()).toMatch(
    new RegExp(`To: ${bina.email}.*Bina Shah was taken off by Asha Rao`, "s"),
  );
  // Whoever has left gets no mail of it.
  await call("tasks.updateAssignment", { id, assigneeIds: [bina.user.id] });
  await tells(sent, sent, sent);
  await call("team.delete", { id: bina.user.id });
  await tells(sent, sent, sent, ["Audit", "skipped", 0, "There is nobody to write to."]);
});

test("of a past period's task, which is added for the record, its people don't hear", async () => {
  const { call, agent, tells, clientId, email, bina } = await open("past@rao.example");
  await agent("task.created", ["assignee", "admin"]);
  await agent("task.overdue", ["assignee"]);
  const service = { name: "GSTR-3B", category: "GST", frequency: "Monthly", targetDueDay: 20 } as const;
  const { id: serviceId } = await call("services.create", service);
  server.advanceClock(60 * DAY);
  const later = server.callAs((await server.signIn(email)).accessToken);
  const startDate = server.context.clock.today();
  const add = (monthsAgo: number) => {
    const first = Date.UTC(Number(startDate.slice(0, 4)), Number(startDate.slice(5, 7)) - 1 - monthsAgo);
    const periodKey = new Date(first).toISOString().slice(0, 7);
    const work = { clientId, serviceId, periodKey, startDate, assigneeIds: [bina.user.id] };
    return later("tasks.generateForPeriod", work);
  };
  const past = await add(2);
  const { id, name } = await add(1);
  const added = [
    [past.name, "success", 1],
    [name, "success", 2],
  ];
  await tells(...added);
  await later("tasks.updateStatus", { id, status: "Completed" });
  await startLater(1);
  await tells(...added, [past.name, "skipped", 0, "There is nobody to write to."]);
});

test("what keeps an agent from writing stands in its history", async () => {
  const { call, agent, task, tells, clientId } = await open("silent@rao.example");
  const id = await agent("task.created", ["client"]);
  const set = (key: string, value: object) => call("settings.set", { key, scope: "tenant", value });
  await call("clients.update", { id: clientId, email: null });
  await task("One");
  const told: unknown[][] = [["One", "skipped", 0, "Silk House has no e-mail address."]];
  await tells(...told);

  await call("agentRules.update", { id, recipientRoles: ["client", "assignee"] });
  await task("Two");
  told.push(["Two", "partial", 1, "Silk House has no e-mail address."]);
  await tells(...told);

  await call("agentRules.update", { id, body: "" });
  await task("Three");
  told.push(["Three", "skipped", 0, "This agent has no message yet."]);
  await tells(...told);

  await call("agentRules.update", { id, body: "Hello" });
  await set("modules.enabled", { agents: false });
  await task("Without agents");
  // It is read, and found to be nobody's business, before the module is back.
  await setTimeout(50);
  await set("modules.enabled", { agents: true });
  await set("notification_chat", { taskEmailEnabled: false });
  await task("Four");
  told.push(["Four", "skipped", 0, "Mails about tasks are switched off in the settings."]);
  await tells(...told);
});

test("nobody hears of what was waiting once its agent has another event, is switched off, or has no module", async () => {
  const { call, agent, task, tells } = await open("waiting@rao.example");
  const { sendServerMail } = server.context;
  const told: unknown[][] = [];
  /** Changes something while the agent writes the first of its mails. */
  async function whileWriting(name: string, change: (id: string) => Promise<unknown>, reached: number) {
    const id = await agent("task.created", ["client", "assignee"]);
    let goOn = () => {};
    const sending = vi.spyOn(server.context, "sendServerMail").mockImplementation(async (mail) => {
      await new Promise<void>((resolve) => {
        goOn = resolve;
      });
      await sendServerMail(mail);
    });
    await task(name);
    await task("Waiting");
    await expect.poll(() => sending.mock.calls.length).toBe(1);
    await change(id);
    sending.mockRestore();
    goOn();
    told.push([name, "success", reached]);
    await tells(...told);
    await call("agentRules.delete", { id });
  }
  await whileWriting("One", (id) => call("agentRules.update", { id, triggerEvent: "task.completed" }), 2);
  await whileWriting("Two", (id) => call("agentRules.setStatus", { id, status: "paused" }), 1);
  const withoutTasks = { key: "modules.enabled", scope: "tenant", value: { task: false } } as const;
  await whileWriting("Three", () => call("settings.set", withoutTasks), 2);
});

test("an agent writes from its owner's mailbox, and what can't be sent now waits for it alone", async () => {
  const { agent, task, written, history, tells, user, connect, clientsMails } =
    await open("post@rao.example");
  const emailAddress = await connect();
  const signingIn = vi.spyOn(mail.state, "signIn");
  await agent("task.created", ["client", "assignee"]);
  await task("One");
  await tells(["One", "success", 2]);
  expect(signingIn).toHaveBeenCalledTimes(1);
  const [{ headerText, body }] = clientsMails();
  expect(await simpleParser(headerText + body)).toMatchObject({
    from: { value: [{ name: "Rao & Co.", address: emailAddress }] },
    subject: "One: Silk House",
    text: "Dear Silk House\n",
  });

  // Whoever goes on with a password that isn't taken any more is locked out: what is due waits for the new one.
  mail.state.createMailbox(emailAddress, "anotherpassword1");
  const refused = expect.stringMatching(/doesn't let .* still waits/);
  for (const name of ["Two", "Three"]) {
    await startLater(0);
    await task(name);
    await expect.poll(written).toContainEqual([name, "failed", 0, refused]);
  }
  expect(signingIn).toHaveBeenCalledTimes(2);
  await connect("anotherpassword1");
  await task("Four");
  await expect.poll(history).toHaveLength(4);
  for (const name of ["Two", "Three", "Four"]) expect(history()).toContainEqual([name, "success", 2]);

  // What can't be sent now waits, and nobody waits with it.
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
  const sending = vi
    .spyOn(server.context.externalServices.mailboxes, "send")
    .mockRejectedValue(tooSlow(emailAddress));
  for (const name of ["Five", "Six"]) {
    await task(name);
    await expect
      .poll(server.lastMessage)
      .toMatch(new RegExp(`Reply-To: ${dev.email}.*Subject: ${name}.*From the outbox`, "s"));
  }
  expect(history()).toBe("sending");
  expect(sending).toHaveBeenCalledTimes(1);
  sending.mockRestore();
  await startLater(0);
  for (const name of ["Five", "Six"]) await expect.poll(history).toContainEqual([name, "success", 2]);
});

test.each([
  ["", "421 4.7.0 Too many connections", 1],
  ["AUTH", "454 4.7.0 Too many logins", 1],
  ["MAIL", "550 5.7.1 Daily mail quota exceeded", 1],
  ["DATA", "550 5.4.5 Enough for today", 1],
  ["RCPT TO:<office", "452 4.2.2 Mailbox full", 1],
  ["RCPT TO:<office", "550 5.1.1 Nobody has this address", 0],
  ["RCPT TO:<office", "552 5.2.2 The mailbox is over its quota", 0],
])("a reminder that meets with %j %j today goes out %d times later", async (command, answer, times) => {
  const email = `put.off${mail.state.mailboxes.size}@rao.example`;
  const { call, agent, task, written, clientId, connect, clientsMails } = await open(email);
  await connect();
  await agent("license.expiringSoon", ["client"]);
  await agent("task.created", ["assignee"]);
  const expiryDate = dayAfter(server.context.clock.today(), 10);
  await call("licenses.create", { clientId, licenseName: "Trade licence", expiryDate });
  mail.state.errorReplies.set(command, answer);
  await startLater(0);
  const reason = expect.stringContaining(answer.slice(10));
  await expect.poll(written).toEqual([["Trade licence", "failed", 0, reason]]);
  // One mail that is refused keeps no other waiting.
  await task("Audit");
  if (command.startsWith("RCPT")) await expect.poll(written).toContainEqual(["Audit", "success", 1]);

  await startLater(1);
  mail.state.errorReplies.clear();
  for (const _ of ["tomorrow", "the day after"]) {
    await startLater(1);
    await expect.poll(clientsMails).toHaveLength(times);
  }
  expect(clientsMails()).toHaveLength(times);
  await expect.poll(written).toContainEqual(["Audit", "success", 1]);
});

test("what had gone out before its task was deleted stands in the history", async () => {
  const { call, agent, task, written, tells, connect, bina } = await open("halfway@rao.example");
  await connect();
  await agent("task.created", ["client", "assignee"]);
  mail.state.errorReplies.set(`RCPT TO:<${bina.email}`, "451 4.7.1 Come back later");
  const { id } = await task("Audit");
  await expect.poll(written).toEqual([["Audit", "partial", 1, expect.stringContaining("still waits")]]);
  await call("tasks.delete", { id });
  await startLater(0);
  await tells(["Audit", "partial", 1, expect.stringMatching(/Come back later". Try again in a while.$/)]);
  mail.state.errorReplies.clear();
});

test("an agent that was switched on while the clock was ahead begins now", async () => {
  const { agent, task, tells } = await open("ahead@rao.example");
  server.advanceClock(3 * DAY);
  await agent("task.created", ["assignee"]);
  await agent("task.overdue", ["assignee"]);
  server.advanceClock(-3 * DAY);
  await task("GSTR-1", { targetDate: server.context.clock.today() });
  await tells(["GSTR-1", "success", 1]);
  await startLater(1);
  await tells(["GSTR-1", "success", 1], ["GSTR-1", "success", 1]);
});

test("neither a killed server nor a new day makes agents forget, or repeat themselves", async () => {
  const { call, agent, task, history, client, clientId } = await open("late@rao.example");
  const today = server.context.clock.today();
  await task("Late for long", { targetDate: "2026-11-30" });
  await task("Due today", { targetDate: today });
  await agent("task.overdue", ["assignee"]);
  await agent("dsc.expiringSoon", ["client"]);
  await agent("task.completed", ["assignee"]);
  const dsc = { clientId, dscType: "Client DSC", dscClass: "Class 3" } as const;
  const expiryDate = dayAfter(today, 10);
  await call("dsc.create", { ...dsc, displayId: "D-1", holderName: "Meera Pillai", expiryDate });
  await call("dsc.create", { ...dsc, displayId: "D-2", holderName: "Old Holder", expiryDate: "2026-12-01" });
  const former = await client("Old House", { email: "old@house.example" });
  await call("dsc.create", { ...dsc, clientId: former.id, displayId: "D-3", holderName: "Left", expiryDate });
  await call("clients.update", { id: former.id, status: "Inactive" });
  const { id } = await task("GSTR-1");
  // As if it had been killed before anything was read.
  server.context.store.onEntry = () => {};
  await call("tasks.updateStatus", { id, status: "Completed" });

  const tellsLater = async (days: number, ...told: string[]) => {
    await startLater(days);
    await expect.poll(() => [...history()].sort()).toEqual(told.map((name) => [name, "success", 1]));
  };
  await tellsLater(0, "DSC of Meera Pillai", "GSTR-1");
  const all = ["DSC of Meera Pillai", "Due today", "GSTR-1"];
  await tellsLater(1, ...all);
  await tellsLater(0, ...all);
  await tellsLater(1, ...all);
});

test("who doesn't see all that an agent watches only reads it, or switches it off", async () => {
  const { call, agent, bina } = await open("sight@rao.example");
  const id = await agent("task.commentTagged", ["manager"]);
  const grants = (["view", "create", "edit"] as const).map(
    (action) => ({ module: "agents", action, effect: "grant", scope: "all" }) as const,
  );
  await call("permissionOverrides.update", { id: bina.user.id, overrides: grants });
  const rules = () => bina.call("agentRules.list", { module: "task" });
  const add = (module: "task" | "dsc") =>
    bina.call("agentRules.create", {
      ...{ module, triggerEvent: "dsc.expiringSoon", channel: "email", timing: "immediate" },
      recipientRoles: ["assignee"],
    });
  expect((await rules()).whyReadOnly).toContain("Only who may see all tasks");
  for (const change of [
    () => add("task"),
    () => bina.call("agentRules.update", { id, recipientRoles: ["creator"] }),
    () => bina.call("agentRules.setStatus", { id, status: "published" }),
  ]) {
    await expect(change()).rejects.toThrow("all tasks");
  }
  await bina.call("agentRules.setStatus", { id, status: "paused" });
  // All clients are shown to her.
  const { id: dscId } = await add("dsc");
  await expect(bina.call("agentRules.update", { id: dscId, module: "task" })).rejects.toThrow("all tasks");
  const all = { module: "task", action: "view", effect: "grant", scope: "all" } as const;
  await call("permissionOverrides.update", { id: bina.user.id, overrides: [...grants, all] });
  expect(await rules()).not.toHaveProperty("whyReadOnly");
  await bina.call("agentRules.setStatus", { id, status: "published" });
});

test("an agent leaves the mailbox of its author once he may not change it any more, and stays on", async () => {
  const { call, task, tells, user } = await open("author@rao.example");
  const dev = await server.hire(user, "Admin", "Dev Rao");
  const [emailAddress, password] = ["dev.rao@rao.example", "abcdefghijklmnop"];
  mail.state.createMailbox(emailAddress, password);
  const box = mail.state.createMailbox("office.author@rao.example", password);
  await dev.call("emailAccounts.connect", { emailAddress, password, ...GMAIL });
  const { id } = await dev.call("agentRules.create", {
    ...{ module: "task", triggerEvent: "task.created", recipientRoles: ["client"] },
    ...{ channel: "email", timing: "immediate", subject: "{{task_name}}", body: "Begun" },
  });
  await dev.call("agentRules.setStatus", { id, status: "published" });
  await task("One");
  await tells(["One", "success", 1]);
  expect(box.folders[0].mails.size).toBe(1);
  await call("team.update", { id: dev.user.id, role: "Employee" });
  await task("Two");
  await tells(["One", "success", 1], ["Two", "success", 1]);
  expect(box.folders[0].mails.size).toBe(1);
  expect(server.lastMessage()).toContain("Subject: Two");
});

test("a reminder that rests is given up once it doesn't hold any more", async () => {
  const { call, agent, written, tells, clientId, connect } = await open("rests@rao.example");
  await connect();
  await agent("license.expiringSoon", ["client"]);
  const expiryDate = dayAfter(server.context.clock.today(), 10);
  const { id } = await call("licenses.create", { clientId, licenseName: "Trade licence", expiryDate });
  mail.state.errorReplies.set("MAIL", "550 5.4.5 Enough for today");
  await startLater(1);
  await expect
    .poll(written)
    .toEqual([["Trade licence", "failed", 0, expect.stringContaining("still waits")]]);
  mail.state.errorReplies.clear();
  await call("licenses.update", { id, expiryDate: dayAfter(expiryDate, 400) });
  await startLater(1);
  await tells(["Trade licence", "failed", 0, expect.not.stringContaining("still waits")]);
});
