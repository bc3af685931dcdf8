import { app } from "electron";
import type { AppUpdater } from "electron-updater";
import type { UpdateEvent } from "@/bridge/channels";
import { handleRequest } from "./handleRequest";
import { getMainWindow, sendToRenderer } from "./mainWindow";

const CHECK_INTERVAL_MS = 3_600_000;

/** Undefined in development. */
let updater: AppUpdater | undefined;
/** True from the user's confirmation until the app quits or the installation fails. */
let isInstalling = false;

const sendUpdateEvent = (event: UpdateEvent): void => sendToRenderer(getMainWindow(), "update:event", event);

export function registerUpdaterIpc(waitForChanges: () => Promise<void>): void {
  handleRequest("update:check", () => {
    checkForUpdatesNow();
  });
  handleRequest("update:quitAndInstall", () => quitAndInstallUpdate(waitForChanges));
}

/** Checks for updates every hour, downloads them, and installs them when the app quits. */
export async function initAutoUpdater(): Promise<void> {
  if (!app.isPackaged) return;
  const { default: log } = await import("electron-log/main");
  const { autoUpdater } = (await import("electron-updater")).default;
  log.transports.file.level = "info";
  log.info(`Auto-updater logging to ${log.transports.file.getFile().path}`);

  autoUpdater.logger = log;
  autoUpdater.autoDownload = true;
  autoUpdater.autoInstallOnAppQuit = false;
  autoUpdater.on("checking-for-update", () => sendUpdateEvent({ kind: "checking" }));
  autoUpdater.on("update-not-available", () => sendUpdateEvent({ kind: "not-available" }));
  autoUpdater.on("download-progress", ({ percent }) =>
    sendUpdateEvent({ kind: "downloading", percent: Math.round(percent) }),
  );
  // Only the first line is for the user. HTTP headers and a stack trace follow.
  autoUpdater.on("error", ({ message }) => {
    isInstalling = false;
    sendUpdateEvent({ kind: "error", message: message.split("\n")[0] });
  });
  // A new download deletes the previous one. Installing before it is complete would remove the app without a
  // replacement.
  autoUpdater.on("update-available", ({ version }) => {
    autoUpdater.autoInstallOnAppQuit = false;
    sendUpdateEvent({ kind: "available", version });
  });
  autoUpdater.on("update-downloaded", ({ version }) => {
    autoUpdater.autoInstallOnAppQuit = true;
    sendUpdateEvent({ kind: "downloaded", version });
  });

  updater = autoUpdater;
  checkForUpdatesNow();
  setInterval(checkForUpdatesNow, CHECK_INTERVAL_MS);
}

async function checkForUpdatesNow(): Promise<void> {
  // A check could delete the download that is being installed.
  if (isInstalling) return;
  try {
    const result = await updater?.checkForUpdates();
    // There is no result in development, or if a package manager updates the app.
    if (!result) sendUpdateEvent({ kind: "not-available" });
    await result?.downloadPromise;
  } catch {
    // The "error" event has already informed the page.
  }
}

/** The installer ends the app after a second, so all running changes must be answered first. */
async function quitAndInstallUpdate(waitForChanges: () => Promise<void>): Promise<void> {
  if (isInstalling || !updater?.autoInstallOnAppQuit) return;
  isInstalling = true;
  await waitForChanges();
  // An earlier check may be downloading a newer version, which the page offers later.
  isInstalling = updater.autoInstallOnAppQuit;
  if (isInstalling) updater.quitAndInstall(true, true);
}
