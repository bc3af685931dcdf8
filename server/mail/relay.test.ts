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
  // Mails that weren't sent don't count towards this limit.
  recipientsADay: 1,
});
const EMAIL = "asha@rao.example";
const MOBILE = "+919845020147";
const inbox = state.createMailbox(EMAIL, "").folders[0].mails;
const lastHeaders = () => [...inbox.values()].at(-1)?.part.headerText ?? "";
const lastCode = () => lastHeaders().match(/^Subject: (\d{6})/m)![1];
const call = server.callAs();
const device = { deviceId: DEVICE_ID };

async function signIn(identifier: string) {
  const identifierKind = identifier.includes("@") ? "email" : "mobile";
  const { challengeId } = await call("auth.requestOtp", { identifierKind, identifier, ...device });
  return call("auth.verifyOtp", { challengeId, code: lastCode(), ...device });
}

test("codes for registration and sign-in are sent over the mail relay", async () => {
  const { challengeId } = await call("organizations.registerRequestOtp", { email: EMAIL, ...device });
  const firm = { firmName: "Rao & Co.", name: "Asha Rao", email: EMAIL, mobile: MOBILE };
  const { user } = await call("organizations.registerVerify", {
    challengeId,
    code: lastCode(),
    ...firm,
    ...device,
  });
  expect(lastHeaders()).toContain("From: Kavlo <no-reply@kavlo.example>");
  const { server: records } = server.context.store;
  records.write("firms", { ...records.get("firms", user.tenantId!)!, status: "active" });
  expect((await signIn(EMAIL)).user.id).toBe(user.id);
  // A mail relay can't send text messages, so the code for a mobile number is a mail too.
  expect((await signIn(MOBILE)).user.id).toBe(user.id);
  expect(inbox.size).toBe(3);
  expect(existsSync(outboxFolder(server.context.settings.dataFolder))).toBe(false);
});

test("if the mail relay refuses mails, users see an error, and agents try again", async () => {
  const { accessToken } = await signIn(EMAIL);
  const callAsAsha = server.callAs(accessToken);
  const agent = await callAsAsha("agentRules.create", {
    module: "task",
    triggerEvent: "task.created",
    recipientRoles: ["creator"],
    channel: "email",
    timing: "immediate",
    subject: "{{task_name}}",
    body: "Hello",
  });
  await callAsAsha("agentRules.setStatus", { id: agent.id, status: "published" });
  const client = { businessName: "Silk House", legalName: "Silk House", businessEntity: "Trust" } as const;
  const { id: clientId } = await callAsAsha("clients.create", client);
  const previousCount = inbox.size;

  state.errorReplies.set("RCPT", "451 4.7.1 Come back later");
  // Codes that weren't sent don't count towards the limit for long, so the user can sign in later.
  for (let attempt = 0; attempt < 6; attempt++) {
    await expect(signIn(EMAIL)).rejects.toThrow('says: "Come back later"');
  }
  await callAsAsha("tasks.create", { clientId, name: "Audit", startDate: "2027-01-05", assigneeIds: [] });
  const listStatuses = async () =>
    (await callAsAsha("agentFireLog.list", {})).items.map(({ status }) => status);
  await expect.poll(listStatuses).toEqual(["failed"]);
  state.errorReplies.clear();
  state.errorReplies.set("AUTH", "535 5.7.8 Who are you?");
  vi.spyOn(console, "error").mockImplementation(() => {});
  await server.restart(() => expect(fetch(server.address)).rejects.toThrow());
  await expect(signIn(EMAIL)).rejects.toThrow(
    "Ask the person who manages the server to check KAVLO_MAIL_RELAY",
  );
  expect(inbox.size).toBe(previousCount);

  state.errorReplies.clear();
  await server.restart(() => expect(fetch(server.address)).rejects.toThrow());
  await expect.poll(lastHeaders).toContain("Subject: Audit");
});

test("the address of the mail relay contains its login, and requires a sender's address", () => {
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
  // Only mails to a server on this machine may be unencrypted, and never a password.
  const isUnencrypted = (address: string) => Boolean(read(address, "me@firm.example")?.host.skipStartTls);
  expect(
    ["smtp://localhost:25", "smtp://127.0.0.1:25", "smtp://me:b@127.0.0.1:25"].map(isUnencrypted),
  ).toEqual([true, true, false]);
  expect(() => read("smtps://me:b@smtp.firm.example")).toThrow("needs KAVLO_SENDER_ADDRESS");
  for (const address of ["smtp.firm.example", "https://smtp.firm.example", "smtp://", "smtp://a:%@b"]) {
    expect(() => read(address, "me@firm.example")).toThrow("must look like smtps://");
  }
});
