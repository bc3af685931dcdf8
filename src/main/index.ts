import { optimizer } from "@electron-toolkit/utils";
import { app, BrowserWindow, Menu, powerMonitor } from "electron";
import { bringToFront } from "./mainWindow";
import { enableOpenAtLoginOnFirstRun, registerAppIpc } from "./openAtLogin";
import { registerIpc } from "./registerIpc";
import { applySessionSecurity } from "./security";
import { createWindow, registerWindowIpc } from "./window";

const APP_ID = "com.quenwick.kavlo";

// The lock belongs to the data folder, so the folder is settled first.
const dataFolder = app.commandLine.getSwitchValue("user-data-dir");
if (dataFolder) app.setPath("userData", dataFolder);

// Date fields read day, month, year, whatever the system speaks.
app.commandLine.appendSwitch("lang", "en-GB");

if (app.requestSingleInstanceLock()) run();
else app.quit();

function run(): void {
  // The page draws its own menus. Without this a hidden default menu would close the window at Ctrl W.
  // macOS takes copying and pasting from its menu.
  Menu.setApplicationMenu(
    process.platform === "darwin"
      ? Menu.buildFromTemplate([{ role: "appMenu" }, { role: "editMenu" }, { role: "windowMenu" }])
      : null,
  );
  app.on("second-instance", bringToFront);
  app.on("window-all-closed", () => {
    if (process.platform !== "darwin") app.quit();
  });
  app.on("web-contents-created", (_event, contents) => {
    contents.on("will-attach-webview", (event) => event.preventDefault());
  });
  app.whenReady().then(start);
}

function start(): void {
  app.setAppUserModelId(app.getName().endsWith("(Test)") ? `${APP_ID}.test` : APP_ID);
  applySessionSecurity();
  app.on("browser-window-created", (_event, window) =>
    optimizer.watchWindowShortcuts(window, { zoom: true }),
  );
  registerWindowIpc();
  registerAppIpc();
  enableOpenAtLoginOnFirstRun();
  powerMonitor.on("resume", bringToFront);
  powerMonitor.on("unlock-screen", bringToFront);
  registerIpc();
  createWindow();
  app.on("activate", () => {
    if (BrowserWindow.getAllWindows().length === 0) createWindow();
  });
}
