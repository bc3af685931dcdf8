import { DEVICE, startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { correct } from "./corrections";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co", "asha@rao.example");
const bina = await server.hire(asha.user, "Manager", "Bina Shah");

test("whoever runs the server gives a member another address, and a firm its name, while it is stopped", async () => {
  const { settings, clock } = server.desk;
  const ask = (...command: string[]) => correct({ ...settings, port: 1 }, clock, command);
  expect(ask("--demo")).toBeUndefined();
  expect(() => ask("--addres", asha.email, bina.email)).toThrow("--address");
  expect(() => ask("--firm", "Rao & Co", "Rao & Co.")).toThrow("Another Kavlo server works in");
  const { accessToken } = await server.signIn(asha.email);
  // Whoever has the lost mailbox reads there what comes.
  const device = { deviceId: DEVICE };
  const asked = { ...device, identifierKind: "email", identifier: asha.email } as const;
  const { challengeId } = await server.as()("auth.requestOtp", asked);
  const late = { ...device, challengeId, code: server.lastCode() };

  await server.restart(async () => {
    await expect(server.as(accessToken)("auth.me", {})).rejects.toThrow("fetch failed");
    expect(() => ask("--address", "nobody@rao.example", "asha@new.example")).toThrow("Nobody signs in");
    expect(() => ask("--address", asha.email, bina.email)).toThrow("Somebody else signs in");
    expect(() => ask("--address", asha.email)).toThrow("what shall");
    expect(() => ask("--firm", "Rao & Co", "Rao", "LLP")).toThrow("in quotes");
    expect(() => ask("--firm", "Rao", "Rao & Co.")).toThrow('No firm is called "Rao". There are "Rao & Co".');
    expect(ask("--address", asha.email, "Asha@New.example")).toContain("asha@new.example");
    expect(ask("--firm", "Rao & Co", "Rao & Co.")).toContain("Rao & Co.");
  });
  await expect(server.as(accessToken)("auth.me", {})).rejects.toMatchObject({ status: 401 });
  await expect(server.as()("auth.verifyOtp", late)).rejects.toThrow("no longer works");
  expect((await server.signIn("asha@new.example")).user).toMatchObject({
    id: asha.user.id,
    orgName: "Rao & Co.",
  });
  await expect(server.signIn(asha.email)).rejects.toThrow("not_found");
});
