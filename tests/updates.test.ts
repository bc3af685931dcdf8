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

/** The installer on the update server. It creates a file when it starts. If `ENDS_KAVLO` is set, it also kills the app. */
const installer = '#!/bin/sh\ndate > "$0.started"\n[ -z "$ENDS_KAVLO" ] || kill -9 $PPID\n';
let announcedInstaller = installer;

const updateServer = createServer((request, response) => {
  if (request.url?.startsWith("/latest-linux")) {
    const sha512 = createHash("sha512").update(announcedInstaller).digest("base64");
    const files = [{ url: "Kavlo-99.0.0.AppImage", sha512, size: installer.length }];
    response.end(JSON.stringify({ version: "99.0.0", files, releaseDate: "2026-04-01T00:00:00.000Z" }));
  } else if (request.url === "/Kavlo-99.0.0.AppImage") response.end(installer);
  else response.writeHead(404).end();
});

afterAll(() => void updateServer.close());

/** Starts the app as if it was installed, with an update server. */
async function startInstalled(env: Record<string, string> = {}) {
  if (!updateServer.listening) await new Promise<void>((done) => updateServer.listen(0, "127.0.0.1", done));
  const dataFolder = await createDataFolder();
  const appFile = join(dataFolder, "Kavlo.AppImage");
  await writeFile(appFile, "the running version");
  await chmod(appFile, 0o755);
  const { port } = updateServer.address() as AddressInfo;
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
      APPIMAGE: appFile,
      ...env,
    },
  });
  return { ...app, appFile };
}

/** Returns all events of a check for updates, up to its result. */
const checkForUpdates = (page: Page) =>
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

test("an app that isn't installed is always up to date", async () => {
  const { page, electron } = await startApp();
  expect(await checkForUpdates(page)).toEqual([{ kind: "not-available" }]);
  await electron.close();
});

test("an installed app downloads a newer version and replaces itself", async () => {
  const { page, electron, appFile, dataFolder } = await startInstalled();
  const events = await checkForUpdates(page);
  expect(events.at(-1)).toEqual({ kind: "downloaded", version: "99.0.0" });
  // If the installation fails, the app shows an error, and the user can try again.
  await rm(appFile);
  await page.getByRole("button", { name: "Restart & Update" }).click();
  await page.getByText("ENOENT").waitFor();
  await writeFile(appFile, "the running version");
  await checkForUpdates(page);
  const closed = electron.waitForEvent("close");
  // With the keyboard, because the dialog that has just closed may still block the mouse.
  await page.getByRole("button", { name: "Restart & Update" }).press("Enter");
  await closed;
  expect(await readFile(appFile, "utf8")).toBe(installer);
  await expect.poll(() => readFile(`${appFile}.started`, "utf8").catch(() => "")).not.toBe("");
  expect(await readFile(join(dataFolder, "logs", "main.log"), "utf8")).toContain("Auto-updater logging to");
});

test("running changes and unsaved notes are saved before the installer ends the app", async () => {
  const { page, electron, appFile } = await startInstalled({
    KAVLO_API_URL: server.address,
    ENDS_KAVLO: "at once",
  });
  await signIn(page, server, email);
  await checkForUpdates(page);

  const restartDialogOpened = page.getByRole("alertdialog", { name: "Restarting…" }).waitFor();
  const { run, ...handlerRights } = handlers["todos.create"] as Handler & {
    run: (...call: unknown[]) => unknown;
  };
  const runAfterDialogOpened = async (...call: unknown[]) => {
    await restartDialogOpened;
    return run(...call);
  };
  handlers["todos.create"] = { ...handlerRights, run: runAfterDialogOpened } as Handler;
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
  expect(await readFile(appFile, "utf8")).toBe(installer);
});

test("a downloaded file with a wrong checksum isn't installed", async () => {
  announcedInstaller = "something else";
  const { page, electron, appFile } = await startInstalled();
  const events = await checkForUpdates(page);
  expect(events.at(-1)).toMatchObject({ kind: "error", message: expect.stringContaining("sha512") });
  await page.evaluate(() => window.api.quitAndInstallUpdate());
  await electron.close();
  expect(await readFile(appFile, "utf8")).toBe("the running version");
});
