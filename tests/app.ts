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
  /** The data folder of an earlier start. Without it, the app starts like on a new computer. */
  dataFolder?: string;
  env?: Record<string, string>;
  /** A script that the main process runs before its own code. */
  setupScript?: string;
  chromiumSwitches?: string[];
}

export const createDataFolder = () => mkdtemp(join(tmpdir(), "kavlo-"));

const startedApps: ElectronApplication[] = [];
const dataFolders: string[] = [];

/** Starts the built app, and waits until its first screen is rendered. */
export async function startApp({
  dataFolder,
  env = {},
  setupScript,
  chromiumSwitches = [],
}: StartOptions = {}): Promise<RunningApp> {
  const folder = dataFolder ?? (await createDataFolder());
  dataFolders.push(folder);
  const electron = await _electron.launch({
    args: [
      ...(setupScript ? ["--require", setupScript] : []),
      ".",
      `--user-data-dir=${folder}`,
      ...chromiumSwitches,
    ],
    env: { ...(process.env as Record<string, string>), ...env },
  });
  startedApps.push(electron);
  const page = await electron.firstWindow();
  // Shorter than the limit for a whole test, so that the error shows which element was missing.
  page.setDefaultTimeout(10_000);
  // The accessibility checker would measure wrong colours while an element fades in.
  await page.emulateMedia({ reducedMotion: "reduce" });
  await page.waitForSelector("#root > *");
  // After the sign-in, the app waits a random time before it loads lists and counts unread messages.
  await page.evaluate(() => {
    Math.random = () => 0;
  });
  return { electron, page, dataFolder: folder };
}

/** Starts the app with this server, and signs in. */
export async function startSignedIn(
  server: { address: string; lastCode: () => string },
  email: string,
): Promise<RunningApp> {
  const app = await startApp({ env: { KAVLO_API_URL: server.address } });
  await signIn(app.page, server, email);
  return app;
}

// Each test file loads its own copy of this module, so this only closes the apps that the test file has started.
afterAll(async () => {
  // Unlike `quit`, `exit` doesn't ask about unsaved text.
  await Promise.all(
    startedApps.map((electron) => electron.evaluate(({ app }) => app.exit()).catch(() => {})),
  );
  await Promise.all(startedApps.map((electron) => electron.close().catch(() => {})));
  await Promise.all(dataFolders.map((folder) => rm(folder, { recursive: true, force: true, maxRetries: 5 })));
});
