import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { _electron, type ElectronApplication, type Page } from "playwright";

export interface RunningApp {
  electron: ElectronApplication;
  page: Page;
  dataFolder: string;
}

interface StartOptions {
  /** Where an earlier start left its data. Without it the app is new on this machine. */
  dataFolder?: string;
  env?: Record<string, string>;
}

export const newDataFolder = () => mkdtemp(join(tmpdir(), "kavlo-"));

const started: ElectronApplication[] = [];
const folders: string[] = [];

/** Starts the app as it is shipped, and waits until its page stands. */
export async function startApp({ dataFolder, env = {} }: StartOptions = {}): Promise<RunningApp> {
  const folder = dataFolder ?? (await newDataFolder());
  folders.push(folder);
  const electron = await _electron.launch({
    args: [".", `--user-data-dir=${folder}`],
    env: { ...(process.env as Record<string, string>), ...env },
  });
  started.push(electron);
  const page = await electron.firstWindow();
  // Before the test's own time is over: then it says what was waited for.
  page.setDefaultTimeout(10_000);
  await page.waitForSelector("#root > *");
  return { electron, page, dataFolder: folder };
}

/** For `afterAll`: ends what is still running and leaves nothing behind. */
export async function endApps(): Promise<void> {
  await Promise.all(started.splice(0).map((electron) => electron.close().catch(() => {})));
  await Promise.all(
    folders.splice(0).map((folder) => rm(folder, { recursive: true, force: true, maxRetries: 5 })),
  );
}
