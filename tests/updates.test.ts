import { createHash } from "node:crypto";
import { chmod, mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import type { Handler } from "@server/api/defineHandlers";
import { handlers } from "@server/handlers";
import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { afterAll, expect, test } from "vitest";
import type { UpdateEvent } from "@/bridge/channels";
import { createDataFolder, startApp } from "./app";
import { signIn } from "./signIn";

const server = await startTestServer();
const { email, call } = await server.openFirm("Rao & Partners", "asha@raopartners.example");

/** What the feed offers: an installer that leaves a note when it is started, and may be in a hurry. */
const installer = '#!/bin/sh\ndate > "$0.started"\n[ -z "$ENDS_KAVLO" ] || kill -9 $PPID\n';
let promised = installer;

const feed = createServer((request, response) => {
  if (request.url?.startsWith("/latest-linux")) {
    const sha512 = createHash("sha512").update(promised).digest("base64");
    const files = [{ url: "Kavlo-99.0.0.AppImage", sha512, size: installer.length }];
    response.end(JSON.stringify({ version: "99.0.0", files, releaseDate: "2026-04-01T00:00:00.000Z" }));
  } else if (request.url === "/Kavlo-99.0.0.AppImage") response.end(installer);
  else response.writeHead(404).end();
});

afterAll(() => void feed.close());

/** Starts the app as if an installer had put it here, and takes down what it tells of updates. */
async function startInstalled(env: Record<string, string> = {}) {
  if (!feed.listening) await new Promise<void>((done) => feed.listen(0, "127.0.0.1", done));
  const dataFolder = await createDataFolder();
  const program = join(dataFolder, "Kavlo.AppImage");
  await writeFile(program, "the running version");
  await chmod(program, 0o755);
  const { port } = feed.address() as AddressInfo;
  await writeFile(
    join(dataFolder, "app-update.yml"),
    JSON.stringify({
      provider: "generic",
      url: `http://127.0.0.1:${port}`,
      updaterCacheDirName: "kavlo-updater",
    }),
  );
  await mkdir(join(dataFolder, "cache"));
  const app = await startApp({
    dataFolder,
    env: {
      ELECTRON_FORCE_IS_PACKAGED: "true",
      RESOURCES_FOLDER: dataFolder,
      XDG_CACHE_HOME: join(dataFolder, "cache"),
      XDG_CONFIG_HOME: join(dataFolder, "config"),
      APPIMAGE: program,
      ...env,
    },
  });
  return { ...app, program };
}

/** Asks for a check and waits for its last word. */
const check = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<UpdateEvent[]>((done) => {
        const events: UpdateEvent[] = [];
        const stop = window.api.onUpdateEvent((event) => {
          events.push(event);
          if (!["downloaded", "not-available", "error"].includes(event.kind)) return;
          stop();
          done(events);
        });
        window.api.checkForUpdatesNow();
      }),
  );

test("a development run is up to date at once", async () => {
  const { page, electron } = await startApp();
  expect(await check(page)).toEqual([{ kind: "not-available" }]);
  await electron.close();
});

test("an installed build fetches the newer version and becomes it", async () => {
  const { page, electron, program, dataFolder } = await startInstalled();
  const events = await check(page);
  expect(events.at(-1)).toEqual({ kind: "downloaded", version: "99.0.0" });
  // One that can't be installed is told of, and may be tried again.
  await rm(program);
  await page.getByRole("button", { name: "Restart & Update" }).click();
  await page.getByText("ENOENT").waitFor();
  await writeFile(program, "the running version");
  await check(page);
  const closed = electron.waitForEvent("close");
  // By key: the mouse may still be caught by the dialog that has just gone.
  await page.getByRole("button", { name: "Restart & Update" }).press("Enter");
  await closed;
  expect(await readFile(program, "utf8")).toBe(installer);
  await expect.poll(() => readFile(`${program}.started`, "utf8").catch(() => "")).not.toBe("");
  expect(await readFile(join(dataFolder, "logs", "main.log"), "utf8")).toContain("Auto-updater logging to");
});

test("what is being changed when one presses for the update arrives before the installer ends the app", async () => {
  const { page, electron, program } = await startInstalled({
    KAVLO_API_URL: server.address,
    ENDS_KAVLO: "at once",
  });
  await signIn(page, server, email);
  await check(page);

  const isWaiting = page.getByRole("alertdialog", { name: "Restarting…" }).waitFor();
  const { run, ...admission } = handlers["todos.create"] as Handler & {
    run: (...call: unknown[]) => unknown;
  };
  const runLate = async (...call: unknown[]) => {
    await isWaiting;
    return run(...call);
  };
  handlers["todos.create"] = { ...admission, run: runLate } as Handler;
  await page.evaluate(() => {
    const addMany = async () => {
      for (let i = 0; i < 20; i++) await window.api.rpc("todos.create", { title: "Call the bank" });
    };
    addMany();
  });
  await page.getByRole("tab", { name: "Notes" }).click();
  await page.getByPlaceholder("Start typing your notes…").fill("Typed last");
  const closed = electron.waitForEvent("close");
  await page.getByRole("button", { name: "Restart & Update" }).click();
  await closed;
  expect((await call("todos.list", {})).items).toHaveLength(20);
  expect((await call("notes.get", {})).blocks).toMatchObject([{ text: "Typed last" }]);
  expect(await readFile(program, "utf8")).toBe(installer);
});

test("a file that isn't what the feed promised is refused", async () => {
  promised = "something else";
  const { page, electron, program } = await startInstalled();
  const events = await check(page);
  expect(events.at(-1)).toMatchObject({ kind: "error", message: expect.stringContaining("sha512") });
  await page.evaluate(() => window.api.quitAndInstallUpdate());
  await electron.close();
  expect(await readFile(program, "utf8")).toBe("the running version");
});
