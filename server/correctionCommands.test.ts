import { DEVICE_ID, startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { runCorrectionCommand } from "./correctionCommands";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co", "asha@rao.example");
const bina = await server.hire(asha.user, "Manager", "Bina Shah");

test("while the server is stopped, commands change a staff member's e-mail address and a firm's name", async () => {
  const { settings, clock } = server.context;
  const runCommand = (...command: string[]) => runCorrectionCommand({ ...settings, port: 1 }, clock, command);
  expect(runCommand("--demo")).toBeUndefined();
  expect(() => runCommand("--addres", asha.email, bina.email)).toThrow("--address");
  expect(() => runCommand("--firm", "Rao & Co", "Rao & Co.")).toThrow("Another Kavlo server is using");
  const { accessToken } = await server.signIn(asha.email);
  // A code that was sent to the lost mailbox mustn't work any more after the correction.
  const device = { deviceId: DEVICE_ID };
  const codeRequest = { ...device, identifierKind: "email", identifier: asha.email } as const;
  const { challengeId } = await server.callAs()("auth.requestOtp", codeRequest);
  const codeInput = { ...device, challengeId, code: server.lastCode() };

  await server.restart(async () => {
    await expect(server.callAs(accessToken)("auth.me", {})).rejects.toThrow("fetch failed");
    expect(() => runCommand("--address", "nobody@rao.example", "asha@new.example")).toThrow(
      "No user signs in",
    );
    expect(() => runCommand("--address", asha.email, bina.email)).toThrow("Another user already signs in");
    expect(() => runCommand("--address", asha.email)).toThrow("the new one");
    expect(() => runCommand("--firm", "Rao & Co", "Rao", "LLP")).toThrow("in quotes");
    expect(() => runCommand("--firm", "Rao", "Rao & Co.")).toThrow(
      'No firm is called "Rao". These are all firms: "Rao & Co".',
    );
    expect(runCommand("--address", asha.email, "Asha@New.example")).toContain("asha@new.example");
    expect(runCommand("--firm", "Rao & Co", "Rao & Co.")).toContain("Rao & Co.");
  });
  await expect(server.callAs(accessToken)("auth.me", {})).rejects.toMatchObject({ status: 401 });
  await expect(server.callAs()("auth.verifyOtp", codeInput)).rejects.toThrow("no longer works");
  expect((await server.signIn("asha@new.example")).user).toMatchObject({
    id: asha.user.id,
    orgName: "Rao & Co.",
  });
  await expect(server.signIn(asha.email)).rejects.toThrow("not_found");
});
