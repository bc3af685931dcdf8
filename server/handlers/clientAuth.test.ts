import { DEVICE_ID, startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const MEERA = "meera@silk.example";
const PHONE = "0b8f0a52-6f35-4c8e-9a63-3f1d2b6f7c11";

async function firmWithMeera(name: string, email: string) {
  const firm = await server.openFirm(name, email);
  const { id: clientId } = await firm.client(`Client of ${name}`);
  const contact = { firstName: "Meera", email: MEERA, clientId, hasPortalAccess: true };
  await firm.call("clientContacts.create", contact);
  return firm;
}
const rao = await firmWithMeera("Rao & Co.", "asha@rao.example");
const menon = await firmWithMeera("Menon LLP", "kavita@menon.example");
const ask = () =>
  server.callAs()("clientAuth.requestOtp", { email: "Meera@Silk.example", deviceId: DEVICE_ID });
const codeFrom = (firm: string) =>
  server
    .lastMessages(2)
    .find((mail) => mail.includes(`code for ${firm}`))!
    .match(/^Subject: (\d{6})/m)![1];

test("each firm that names an address mails a code of its own, and the one that is entered decides", async () => {
  const { challengeId } = await ask();
  const entered = { challengeId, code: codeFrom("Menon LLP"), deviceId: DEVICE_ID };
  const { identity } = await server.callAs()("clientAuth.verifyOtp", entered);
  expect(identity).toMatchObject({
    tenantId: menon.user.tenantId,
    email: MEERA,
    clients: [{ businessName: "Client of Menon LLP" }],
    access: { documents: true, chat: true, notes: false },
  });
  await expect(server.callAs()("clientAuth.verifyOtp", entered)).rejects.toThrow("no longer works");
});

test("the mail's button signs in too, once and on any device, and never into the firm", async () => {
  await ask();
  const mail = server.lastMessages(2).find((text) => text.includes("code for Rao & Co."))!;
  const token = new URL(mail.match(/https:\/\/portal\S+/)![0]).searchParams.get("token")!;
  const open = (given: string) =>
    server.callAs()("clientAuth.verifyMagicLink", { token: given, deviceId: PHONE });
  await expect(open(token.slice(0, -1))).rejects.toThrow("This link no longer works");
  const { accessToken, identity } = await open(token);
  expect(identity.tenantId).toBe(rao.user.tenantId);
  await expect(server.callAs(accessToken)("clients.list", {})).rejects.toThrow("forbidden");
  await expect(open(token)).rejects.toThrow("This link no longer works");

  const { challengeId } = await ask();
  const code = codeFrom("Rao & Co.");
  await expect(server.callAs()("auth.verifyOtp", { challengeId, code, deviceId: DEVICE_ID })).rejects.toThrow(
    "no longer",
  );
  server.advanceClock(601);
  const late = server.lastMessage().match(/token=(\S+?)["\s]/)![1];
  await expect(open(late)).rejects.toThrow("This link no longer works");
});
