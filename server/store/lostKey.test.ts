import { randomUUID } from "node:crypto";
import { rmSync } from "node:fs";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import { expect, test, vi } from "vitest";
import { GMAIL } from "@/contract/constants/emailAccounts";

test("after the server has lost its key, a firm can go on working and enter its passwords again", async () => {
  const server = await startTestServer({ withoutKey: true });
  const { user, call, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
  const { id: clientId } = await client("Silk House");
  const { id: masterId } = await call("passwordMasters.create", { name: "MCA" });
  const login = { clientId, masterId, username: "SILK", password: "Silk#1" };
  const { id } = await call("clientPasswords.create", login);
  const { context } = server;
  const firm = context.store.firm(user.tenantId!, { id: null, now: context.clock.now });
  const sealed = context.vault.encrypt("app password");
  const mailbox = { ...GMAIL, id: randomUUID(), userId: user.id, emailAddress: "asha@gmail.example" };
  const now = context.clock.now();
  firm.write("emailAccounts", { ...mailbox, createdAt: now, updatedAt: now, sealed });

  const told = vi.spyOn(console, "error").mockImplementation(() => {});
  await server.restart(async () => {
    await expect(call("auth.me", {})).rejects.toThrow("fetch failed");
    rmSync(join(context.settings.dataFolder, "vault.key"));
  });
  expect(told.mock.calls.flat()).toEqual([expect.stringContaining("deleted 2 passwords that")]);
  expect((await call("clientPasswords.list", { clientId })).items).toMatchObject([{ hasPassword: false }]);
  await expect(call("clientPasswords.revealPassword", { id })).rejects.toThrow("Enter it again");
  const inbox = { accountId: mailbox.id };
  await expect(call("emailMessages.list", inbox)).rejects.toThrow("Connect the mailbox again");
  await call("clientPasswords.update", { id, password: "Silk#2" });
  expect(await call("clientPasswords.revealPassword", { id })).toMatchObject({ password: "Silk#2" });
});
