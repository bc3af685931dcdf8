import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();

test("a setting belongs to its firm, and turns modules off in the profile", async () => {
  const { call } = await server.openFirm("Rao & Co.", "asha@rao.example");
  const other = await server.openFirm("Iyer & Co.", "ravi@iyer.example");
  await call("settings.set", { key: "modules.enabled", scope: "tenant", value: { dsc: false, task: true } });
  await call("settings.set", { key: "modules.enabled", scope: "tenant", value: { dsc: false } });
  expect(await call("settings.list", {})).toMatchObject({ "modules.enabled": { dsc: false } });
  expect((await call("auth.me", {})).enabledModules).toHaveLength(28);
  expect(await other.call("settings.list", {})).not.toHaveProperty(["modules.enabled"]);
});

test("a secret is revealed only after a confirmation by code", async () => {
  const { call } = await server.openFirm("Mehta & Co.", "mira@mehta.example");
  const owner = "16fd2706-8baf-433b-82eb-8c7fada847da";
  const secret = { ownerType: "client", ownerId: owner, label: "Portal", plaintext: "s3cret ₹" };
  const { id: secretId } = await call("vault.storeSecret", secret);
  await expect(call("vault.revealSecret", { secretId })).rejects.toThrow("one-time code");
  const { challengeId } = await call("vault.stepUpRequest", {});
  await call("vault.stepUpVerify", { challengeId, code: server.lastCode() });
  expect(await call("vault.revealSecret", { secretId })).toEqual({ label: "Portal", plaintext: "s3cret ₹" });
});
