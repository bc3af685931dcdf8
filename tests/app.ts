import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { _electron, type ElectronApplication, type Page } from "playwright";
import { afterAll } from "vitest";
import { signIn } from "./signIn";

export interface RunningApp {
  electron: ElectronApplication;
  page: Page;
  dataFolder: string;
}

interface StartOptions {
  /** Where an earlier start left its data. Without it the app is new on this machine. */
  dataFolder?: string;
  env?: Record<string, string>;
  /** A script that the host runs before its own. */
  setupScript?: string;
  /** For Chromium. */
  chromiumSwitches?: string[];
}

export const createDataFolder = () => mkdtemp(join(tmpdir(), "kavlo-"));

const started: ElectronApplication[] = [];
const folders: string[] = [];

/** Starts the app as it is shipped, and waits until its page stands. */
export async function startApp({
  dataFolder,
  env = {},
  setupScript,
  chromiumSwitches = [],
}: StartOptions = {}): Promise<RunningApp> {
  const folder = dataFolder ?? (await createDataFolder());
  folders.push(folder);
  const electron = await _electron.launch({
    args: [
      ...(setupScript ? ["--require", setupScript] : []),
      ".",
      `--user-data-dir=${folder}`,
      ...chromiumSwitches,
    ],
    env: { ...(process.env as Record<string, string>), ...env },
  });
  started.push(electron);
  const page = await electron.firstWindow();
  // Before the test's own time is over: then it says what was waited for.
  page.setDefaultTimeout(10_000);
  // An accessibility checker would measure the colours of what still fades in.
  await page.emulateMedia({ reducedMotion: "reduce" });
  await page.waitForSelector("#root > *");
  // Windows pause by chance before they read ahead and count unread messages, since a whole office starts at once.
  await page.evaluate(() => {
    Math.random = () => 0;
  });
  return { electron, page, dataFolder: folder };
}

/** Starts the app on this server, and signs in. */
export async function startSignedIn(
  server: { address: string; lastCode: () => string },
  email: string,
): Promise<RunningApp> {
  const app = await startApp({ env: { KAVLO_API_URL: server.address } });
  await signIn(app.page, server, email);
  return app;
}

// Each test file has its own copy of this one: what it started ends with it.
afterAll(async () => {
  // Quitting would ask about what stands in an open dialog.
  await Promise.all(started.map((electron) => electron.evaluate(({ app }) => app.exit()).catch(() => {})));
  await Promise.all(started.map((electron) => electron.close().catch(() => {})));
  await Promise.all(folders.map((folder) => rm(folder, { recursive: true, force: true, maxRetries: 5 })));
});
