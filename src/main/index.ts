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
/**
 * Windows starts the app by this id after a click on a notification. If the id changed, clicks on older
 * notifications would do nothing.
 */
const TOAST_ACTIVATOR_CLSID = "{EB2DF9B6-48D4-4519-B16F-F7D972B313F5}";
const TEST_TOAST_ACTIVATOR_CLSID = "{6AB22756-A6BB-4B75-9915-D61A3209FC0E}";
const SYNC_INTERVAL_MS = 30_000;

// Without this listener, each log message would raise an uncaught exception after the terminal is closed.
for (const stream of [process.stdout, process.stderr]) stream.on("error", () => {});

// The single instance lock belongs to the data folder, so the folder is set first.
const requestedDataFolder = app.commandLine.getSwitchValue("user-data-dir");
if (requestedDataFolder) {
  // Electron accepts only an absolute path to an existing folder.
  const dataFolder = resolve(requestedDataFolder);
  mkdirSync(dataFolder, { recursive: true });
  app.setPath("userData", dataFolder);
}

// Makes date fields show day, month and year in this order on every system.
app.commandLine.appendSwitch("lang", "en-GB");

if (app.requestSingleInstanceLock()) runApp();
else {
  // Tells a user who started the app in a terminal why no new window opens.
  console.error(
    `Kavlo is already open with the folder ${app.getPath("userData")}. To open it a second time, use another folder: --user-data-dir=…`,
  );
  app.quit();
}

function runApp(): void {
  // If the window is already closed, the app is still sending its last changes. A second start then needs a new
  // window.
  app.on("second-instance", () => (getMainWindow() ? bringToFront() : createWindow()));
  app.on("window-all-closed", () => {
    if (process.platform !== "darwin") app.quit();
  });
  app.on("web-contents-created", (_event, contents) => {
    contents.on("will-attach-webview", (event) => event.preventDefault());
  });
  app.whenReady().then(initializeApp);
}

function initializeApp(): void {
  // The page draws its own menus. The default menu would be hidden, but its Ctrl+W would close the window. macOS
  // needs a menu for copy and paste, and may ignore one that is set before the app is ready.
  Menu.setApplicationMenu(
    process.platform === "darwin"
      ? Menu.buildFromTemplate([{ role: "appMenu" }, { role: "editMenu" }, { role: "windowMenu" }])
      : null,
  );
  if (process.platform === "win32") {
    const isTestBuild = app.getName().endsWith("(Test)");
    app.setAppUserModelId(isTestBuild ? `${APP_ID}.test` : APP_ID);
    app.setToastActivatorCLSID(isTestBuild ? TEST_TOAST_ACTIVATOR_CLSID : TOAST_ACTIVATOR_CLSID);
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
  const { authSession, syncEngine, waitForChanges } = registerIpc();
  registerUpdaterIpc(waitForChanges);
  createWindow();
  setInterval(() => {
    // Platform administrators belong to no firm, so they have nothing to sync.
    if (authSession.getCachedProfile()?.isSuperAdmin) return;
    syncEngine?.runCycle().catch((error) => console.error("The local store could not be synced.", error));
  }, SYNC_INTERVAL_MS);
  app.on("activate", () => {
    if (BrowserWindow.getAllWindows().length === 0) createWindow();
  });
}
