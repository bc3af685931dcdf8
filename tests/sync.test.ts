import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { SyncOperations } from "@/bridge/channels";
import { createDataFolder, startApp } from "./app";
import { signIn, signOut } from "./signIn";

const server = await startTestServer();

test("records that were changed offline are sent automatically, and another user of the computer can't see them", async () => {
  const owner = await server.openFirm("Rao & Co.", "asha@rao.example");
  const bina = await server.hire(owner.user, "Employee", "Bina Shah");
  const { page } = await startApp({ env: { KAVLO_API_URL: server.address } });
  async function callSync<Op extends keyof SyncOperations>(op: Op, ...input: Parameters<SyncOperations[Op]>) {
    const answer = await page.evaluate(([op, input]) => window.api.sync(op, input), [op, input[0]] as const);
    if (!answer.ok) throw new Error(answer.error.message);
    return answer.data as ReturnType<SyncOperations[Op]>;
  }
  await expect(callSync("probe.list")).rejects.toThrow("Not signed in.");
  await signIn(page, server, owner.email);

  await server.restart(async () => {
    const { id } = await callSync("probe.create", { label: "A" });
    await callSync("probe.update", { id, label: "B" });
    expect(await callSync("sync.triggerNow")).toEqual({ pendingCount: 2, cursor: "", lastSyncedAt: null });
  });
  const countPending = async () => (await callSync("sync.status")).pendingCount;
  await expect.poll(countPending, { timeout: 31_000, interval: 500 }).toBe(0);
  await expect.poll(() => callSync("probe.list")).toMatchObject([{ label: "B", serverVersion: 2 }]);

  await signOut(page);
  await signIn(page, server, bina.email);
  expect(await callSync("probe.list")).toEqual([]);
  expect(await callSync("sync.triggerNow")).toMatchObject({
    pendingCount: 0,
    lastSyncedAt: expect.any(String),
  });
  expect(await callSync("probe.list")).toEqual([]);
}, 60_000);

test("if SQLite can't be loaded, the app works without its local store", async () => {
  const dataFolder = await createDataFolder();
  const blockSqliteScript = join(dataFolder, "blockSqlite.cjs");
  await writeFile(
    blockSqliteScript,
    `const { Module } = require("node:module");
    const load = Module._load;
    Module._load = (name, ...rest) => {
      if (name.includes("sqlite")) throw new Error("No native code runs here.");
      return load(name, ...rest);
    };`,
  );
  const env = { KAVLO_API_URL: server.address };
  const { page } = await startApp({ dataFolder, env, setupScript: blockSqliteScript });
  const { email } = await server.openFirm("Shah & Co.", "meera@shah.example");
  await signIn(page, server, email);
  const answer = await page.evaluate(() => window.api.sync("probe.list"));
  expect(answer).toMatchObject({ error: { message: "The local store can't be opened on this computer." } });
  await signOut(page);
  await page.getByLabel("Work email").waitFor();
});
