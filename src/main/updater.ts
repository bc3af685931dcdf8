import { app } from "electron";
import type { AppUpdater } from "electron-updater";
import type { UpdateEvent } from "@/bridge/channels";
import { handle } from "./handle";
import { getMainWindow, sendToRenderer } from "./mainWindow";

const CHECK_INTERVAL_MS = 3_600_000;

/** Looks for newer versions, in installed builds only. */
let updater: AppUpdater | undefined;
/** From the user's word until the end of the app, unless the installation fails. */
let isInstalling = false;

const tell = (event: UpdateEvent): void => sendToRenderer(getMainWindow(), "update:event", event);

export function registerUpdaterIpc(allChangesMade: () => Promise<void>): void {
  handle("update:check", () => {
    checkForUpdatesNow();
  });
  handle("update:quitAndInstall", () => quitAndInstallUpdate(allChangesMade));
}

/** Keeps an installed build current: looks at once and every hour, downloads, and installs at the next quit. */
export async function initAutoUpdater(): Promise<void> {
  if (!app.isPackaged) return;
  const { default: log } = await import("electron-log/main");
  const { autoUpdater } = (await import("electron-updater")).default;
  log.transports.file.level = "info";
  log.info(`Auto-updater logging to ${log.transports.file.getFile().path}`);

  autoUpdater.logger = log;
  autoUpdater.autoDownload = true;
  autoUpdater.autoInstallOnAppQuit = false;
  autoUpdater.on("checking-for-update", () => tell({ kind: "checking" }));
  autoUpdater.on("update-not-available", () => tell({ kind: "not-available" }));
  autoUpdater.on("download-progress", ({ percent }) =>
    tell({ kind: "downloading", percent: Math.round(percent) }),
  );
  // Below the first line stand headers and stack, which are for the log.
  autoUpdater.on("error", ({ message }) => {
    isInstalling = false;
    tell({ kind: "error", message: message.split("\n")[0] });
  });
  // Only a complete download may be installed. A newer one deletes the one before as it begins,
  // and installing that would remove the application and put nothing in its place.
  autoUpdater.on("update-available", ({ version }) => {
    autoUpdater.autoInstallOnAppQuit = false;
    tell({ kind: "available", version });
  });
  autoUpdater.on("update-downloaded", ({ version }) => {
    autoUpdater.autoInstallOnAppQuit = true;
    tell({ kind: "downloaded", version });
  });

  updater = autoUpdater;
  checkForUpdatesNow();
  setInterval(checkForUpdatesNow, CHECK_INTERVAL_MS);
}

async function checkForUpdatesNow(): Promise<void> {
  // It could take away what is about to be installed.
  if (isInstalling) return;
  try {
    const found = await updater?.checkForUpdates();
    // Development runs and copies that a package manager keeps current are never checked.
    if (!found) tell({ kind: "not-available" });
    await found?.downloadPromise;
  } catch {
    // The page has heard of it by the "error" event.
  }
}

/** The installer ends the app after a second, so it starts only once nothing is on its way any more. */
async function quitAndInstallUpdate(allChangesMade: () => Promise<void>): Promise<void> {
  if (isInstalling || !updater?.autoInstallOnAppQuit) return;
  isInstalling = true;
  await allChangesMade();
  // A check that had begun before may be fetching a newer one. The page offers that when it is there.
  isInstalling = updater.autoInstallOnAppQuit;
  if (isInstalling) updater.quitAndInstall(true, true);
}
