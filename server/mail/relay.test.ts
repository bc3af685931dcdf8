import { existsSync } from "node:fs";
import { readStartSettings } from "@server/api/startSettings";
import { openMailServer } from "@server/demo/mail/openMailServer";
import { DEVICE_ID, startTestServer } from "@server/testing";
import { afterAll, afterEach, expect, test, vi } from "vitest";
import { GMAIL } from "@/contract/constants/emailAccounts";
import { outboxFolder } from "./outbox";

const mail = await openMailServer();
const { state } = mail;
afterAll(mail.close);
afterEach(() => state.errorReplies.clear());
state.createMailbox("relay@kavlo.example", "abcdefghijklmnop");
const relay = { host: mail.hosts.get(GMAIL.smtpHost)!, user: "relay@kavlo.example" };
const server = await startTestServer({
  mailRelay: { ...relay, password: "abcdefghijklmnop" },
  // Only what was sent counts.
  recipientsADay: 1,
});
const EMAIL = "asha@rao.example";
const MOBILE = "+919845020147";
const inbox = state.createMailbox(EMAIL, "").folders[0].mails;
const lastHead = () => [...inbox.values()].at(-1)?.part.headerText ?? "";
const lastCode = () => lastHead().match(/^Subject: (\d{6})/m)![1];
const call = server.callAs();
const device = { deviceId: DEVICE_ID };

async function signIn(identifier: string) {
  const identifierKind = identifier.includes("@") ? "email" : "mobile";
  const { challengeId } = await call("auth.requestOtp", { identifierKind, identifier, ...device });
  return call("auth.verifyOtp", { challengeId, code: lastCode(), ...device });
}

test("a firm registers, and its owner signs in, with codes that come over the relay", async () => {
  const { challengeId } = await call("organizations.registerRequestOtp", { email: EMAIL, ...device });
  const firm = { firmName: "Rao & Co.", name: "Asha Rao", email: EMAIL, mobile: MOBILE };
  const { user } = await call("organizations.registerVerify", {
    challengeId,
    code: lastCode(),
    ...firm,
    ...device,
  });
  expect(lastHead()).toContain("From: Kavlo <no-reply@kavlo.example>");
  const { server: records } = server.context.store;
  records.write("firms", { ...records.get("firms", user.tenantId!)!, status: "active" });
  expect((await signIn(EMAIL)).user.id).toBe(user.id);
  // No relay carries texts.
  expect((await signIn(MOBILE)).user.id).toBe(user.id);
  expect(inbox.size).toBe(3);
  expect(existsSync(outboxFolder(server.context.settings.dataFolder))).toBe(false);
});

test("what the relay doesn't take isn't sent: who waits for it reads so, and agents try again", async () => {
  const { accessToken } = await signIn(EMAIL);
  const as = server.callAs(accessToken);
  const agent = await as("agentRules.create", {
    module: "task",
    triggerEvent: "task.created",
    recipientRoles: ["creator"],
    channel: "email",
    timing: "immediate",
    subject: "{{task_name}}",
    body: "Hello",
  });
  await as("agentRules.setStatus", { id: agent.id, status: "published" });
  const client = { businessName: "Silk House", legalName: "Silk House", businessEntity: "Trust" } as const;
  const { id: clientId } = await as("clients.create", client);
  const before = inbox.size;

  state.errorReplies.set("RCPT", "451 4.7.1 Come back later");
  // Who tries on isn't kept out for that once it does.
  for (let tries = 0; tries < 6; tries++) {
    await expect(signIn(EMAIL)).rejects.toThrow('says: "Come back later"');
  }
  await as("tasks.create", { clientId, name: "Audit", startDate: "2027-01-05", assigneeIds: [] });
  const history = async () => (await as("agentFireLog.list", {})).items.map(({ status }) => status);
  await expect.poll(history).toEqual(["failed"]);
  state.errorReplies.clear();
  state.errorReplies.set("AUTH", "535 5.7.8 Who are you?");
  vi.spyOn(console, "error").mockImplementation(() => {});
  await server.restart(() => expect(fetch(server.address)).rejects.toThrow());
  await expect(signIn(EMAIL)).rejects.toThrow("Ask whoever looks after it to check KAVLO_MAIL_RELAY");
  expect(inbox.size).toBe(before);

  state.errorReplies.clear();
  await server.restart(() => expect(fetch(server.address)).rejects.toThrow());
  await expect.poll(lastHead).toContain("Subject: Audit");
});

test("the relay's address names who signs in there, and needs somebody whom the mails are from", () => {
  const read = (KAVLO_MAIL_RELAY: string, KAVLO_SENDER_ADDRESS?: string) =>
    readStartSettings({ KAVLO_MAIL_RELAY, KAVLO_SENDER_ADDRESS }).mailRelay;
  expect(read("smtps://me%40firm.example:a%2Fb@smtp.firm.example", "me@firm.example")).toEqual({
    host: { host: "smtp.firm.example", port: 465, secure: true },
    user: "me@firm.example",
    password: "a/b",
  });
  expect(read("smtp://me:b@smtp.firm.example", "me@firm.example")?.host).toMatchObject({
    port: 587,
    secure: false,
  });
  // Nothing leaves the machine, but a password is never sent in the open.
  const isTrusted = (address: string) => Boolean(read(address, "me@firm.example")?.host.skipStartTls);
  expect(["smtp://localhost:25", "smtp://127.0.0.1:25", "smtp://me:b@127.0.0.1:25"].map(isTrusted)).toEqual([
    true,
    true,
    false,
  ]);
  expect(() => read("smtps://me:b@smtp.firm.example")).toThrow("needs KAVLO_SENDER_ADDRESS");
  for (const address of ["smtp.firm.example", "https://smtp.firm.example", "smtp://", "smtp://a:%@b"]) {
    expect(() => read(address, "me@firm.example")).toThrow("must read like smtps://");
  }
});
