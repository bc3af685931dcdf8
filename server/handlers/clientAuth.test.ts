import { DEVICE_ID, startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const MEERA = "meera@silk.example";
const OTHER_DEVICE_ID = "0b8f0a52-6f35-4c8e-9a63-3f1d2b6f7c11";

async function openFirmWithMeera(name: string, email: string) {
  const firm = await server.openFirm(name, email);
  const { id: clientId } = await firm.client(`Client of ${name}`);
  const contact = { firstName: "Meera", email: MEERA, clientId, hasPortalAccess: true };
  await firm.call("clientContacts.create", contact);
  return firm;
}
const rao = await openFirmWithMeera("Rao & Co.", "asha@rao.example");
const menon = await openFirmWithMeera("Menon LLP", "kavita@menon.example");
const requestCodes = () =>
  server.callAs()("clientAuth.requestOtp", { email: "Meera@Silk.example", deviceId: DEVICE_ID });
const findCode = (firm: string) =>
  server
    .lastMessages(2)
    .find((mail) => mail.includes(`code for ${firm}`))!
    .match(/^Subject: (\d{6})/m)![1];

test("each firm with a contact for this address sends its own code, and the entered code chooses the firm", async () => {
  const { challengeId } = await requestCodes();
  const enteredCode = { challengeId, code: findCode("Menon LLP"), deviceId: DEVICE_ID };
  const { identity } = await server.callAs()("clientAuth.verifyOtp", enteredCode);
  expect(identity).toMatchObject({
    tenantId: menon.user.tenantId,
    email: MEERA,
    clients: [{ businessName: "Client of Menon LLP" }],
    access: { documents: true, chat: true, notes: false },
  });
  await expect(server.callAs()("clientAuth.verifyOtp", enteredCode)).rejects.toThrow("no longer works");
});

test("the mail's link signs in to the portal once, on any device, but never to the firm's app", async () => {
  await requestCodes();
  const mail = server.lastMessages(2).find((text) => text.includes("code for Rao & Co."))!;
  const token = new URL(mail.match(/https:\/\/portal\S+/)![0]).searchParams.get("token")!;
  const openLink = (linkToken: string) =>
    server.callAs()("clientAuth.verifyMagicLink", { token: linkToken, deviceId: OTHER_DEVICE_ID });
  await expect(openLink(token.slice(0, -1))).rejects.toThrow("This link no longer works");
  const { accessToken, identity } = await openLink(token);
  expect(identity.tenantId).toBe(rao.user.tenantId);
  await expect(server.callAs(accessToken)("clients.list", {})).rejects.toThrow("forbidden");
  await expect(openLink(token)).rejects.toThrow("This link no longer works");

  const { challengeId } = await requestCodes();
  const code = findCode("Rao & Co.");
  await expect(server.callAs()("auth.verifyOtp", { challengeId, code, deviceId: DEVICE_ID })).rejects.toThrow(
    "no longer",
  );
  server.advanceClock(601);
  const expiredToken = server.lastMessage().match(/token=(\S+?)["\s]/)![1];
  await expect(openLink(expiredToken)).rejects.toThrow("This link no longer works");
});
