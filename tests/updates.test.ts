import { createHash } from "node:crypto";
import { chmod, mkdir, readFile, writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import type { Page } from "playwright";
import { afterAll, expect, test } from "vitest";
import type { UpdateEvent } from "@/bridge/channels";
import { newDataFolder, startApp } from "./app";

/** What the feed offers: an installer that leaves a note when it is started. */
const installer = '#!/bin/sh\ndate > "$0.started"\n';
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
async function startInstalled() {
  if (!feed.listening) await new Promise<void>((done) => feed.listen(0, "127.0.0.1", done));
  const dataFolder = await newDataFolder();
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
  const closed = electron.waitForEvent("close");
  await page.getByRole("button", { name: "Restart & Update" }).click();
  await closed;
  expect(await readFile(program, "utf8")).toBe(installer);
  await expect.poll(() => readFile(`${program}.started`, "utf8").catch(() => "")).not.toBe("");
  expect(await readFile(join(dataFolder, "logs", "main.log"), "utf8")).toContain("Auto-updater logging to");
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
