import { mkdirSync } from "node:fs";
import { resolve } from "node:path";
import { optimizer } from "@electron-toolkit/utils";
import { app, BrowserWindow, Menu, powerMonitor } from "electron";
import { registerGeolocationIpc } from "./geolocation";
import { bringToFront, getMainWindow } from "./mainWindow";
import { registerNotificationIpc } from "./notifications";
import { enableOpenAtLoginOnFirstRun, registerAppIpc } from "./openAtLogin";
import { registerPickFileIpc } from "./pickFile";
import { registerIpc } from "./registerIpc";
import { applySessionSecurity } from "./security";
import {
  registerExportAttendanceGridIpc,
  registerExportFileIpc,
  registerImportFileIpc,
} from "./spreadsheets";
import { initAutoUpdater, registerUpdaterIpc } from "./updater";
import { registerWhatsAppIpc } from "./whatsapp";
import { createWindow, registerWindowIpc } from "./window";

const APP_ID = "com.quenwick.kavlo";
/** What Windows calls when a notification is clicked. Without a fixed one, those of an earlier start lead nowhere. */
const NOTIFICATION_CLICK_ID = "{EB2DF9B6-48D4-4519-B16F-F7D972B313F5}";
const TEST_NOTIFICATION_CLICK_ID = "{6AB22756-A6BB-4B75-9915-D61A3209FC0E}";
const SYNC_INTERVAL_MS = 30_000;

// Once the terminal is gone that it was started in, each report of a fault would be another fault.
for (const stream of [process.stdout, process.stderr]) stream.on("error", () => {});

// The lock belongs to the data folder, so the folder is settled first.
const chosenFolder = app.commandLine.getSwitchValue("user-data-dir");
if (chosenFolder) {
  // Electron refuses a relative path, and a folder that isn't there.
  const dataFolder = resolve(chosenFolder);
  mkdirSync(dataFolder, { recursive: true });
  app.setPath("userData", dataFolder);
}

// Date fields read day, month, year, whatever the system speaks.
app.commandLine.appendSwitch("lang", "en-GB");

if (app.requestSingleInstanceLock()) run();
else {
  // Whoever started it in a terminal sees no window of its own.
  console.error(
    `Kavlo is open already with the folder ${app.getPath("userData")}, so that window came to the front. --user-data-dir=… names another folder.`,
  );
  app.quit();
}

function run(): void {
  // The window may be gone while what it changed last is still being sent.
  app.on("second-instance", () => (getMainWindow() ? bringToFront() : createWindow()));
  app.on("window-all-closed", () => {
    if (process.platform !== "darwin") app.quit();
  });
  app.on("web-contents-created", (_event, contents) => {
    contents.on("will-attach-webview", (event) => event.preventDefault());
  });
  app.whenReady().then(start);
}

function start(): void {
  // The page draws its own menus. Without this a hidden default menu would close the window at Ctrl W.
  // macOS takes copying and pasting from its menu, and may overlook one that is set before the app is ready.
  Menu.setApplicationMenu(
    process.platform === "darwin"
      ? Menu.buildFromTemplate([{ role: "appMenu" }, { role: "editMenu" }, { role: "windowMenu" }])
      : null,
  );
  // Only Windows knows them.
  if (process.platform === "win32") {
    const isTestBuild = app.getName().endsWith("(Test)");
    app.setAppUserModelId(isTestBuild ? `${APP_ID}.test` : APP_ID);
    app.setToastActivatorCLSID(isTestBuild ? TEST_NOTIFICATION_CLICK_ID : NOTIFICATION_CLICK_ID);
  }
  applySessionSecurity();
  app.on("browser-window-created", (_event, window) =>
    optimizer.watchWindowShortcuts(window, { zoom: true }),
  );
  registerWindowIpc();
  registerAppIpc();
  enableOpenAtLoginOnFirstRun();
  powerMonitor.on("resume", bringToFront);
  powerMonitor.on("unlock-screen", bringToFront);
  initAutoUpdater();
  registerImportFileIpc();
  registerExportFileIpc();
  registerPickFileIpc();
  registerExportAttendanceGridIpc();
  registerGeolocationIpc();
  registerNotificationIpc();
  registerWhatsAppIpc();
  const { authSession, syncEngine, allChangesMade } = registerIpc();
  registerUpdaterIpc(allChangesMade);
  createWindow();
  setInterval(() => {
    // Platform administrators belong to no firm, so the server keeps nothing for them.
    if (authSession.getCachedProfile()?.isSuperAdmin) return;
    syncEngine?.runCycle().catch((error) => console.error("The local store could not be synced.", error));
  }, SYNC_INTERVAL_MS);
  app.on("activate", () => {
    if (BrowserWindow.getAllWindows().length === 0) createWindow();
  });
}
