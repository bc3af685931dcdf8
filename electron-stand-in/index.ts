// Replaces Electron's binary: has the same command line, runs the main process in Node, and shows pages in Chromium.
import inspector from "node:inspector";
import { createRequire, Module } from "node:module";
import { join, resolve } from "node:path";
import { app } from "./app";
import { dialog } from "./dialogs";
import { Emitter } from "./emitter";
import { ipcMain } from "./ipcMain";
import { failOnMissingMembers } from "./missingMembers";
import { net } from "./net";
import { Notification } from "./notification";
import { safeStorage } from "./safeStorage";
import { screen } from "./screen";
import { session } from "./session";
import { shell } from "./shell";
import { standIn } from "./standIn";
import { webContents } from "./webContents";
import { WebContentsView } from "./webContentsView";
import { BrowserWindow } from "./window";

/** As in Electron, some modules throw an error if they are used before the app is ready. */
const failBeforeReady = <T extends object>(name: string, module: T): T =>
  new Proxy(failOnMissingMembers(name, module), {
    get(target, member, receiver) {
      if (!app.isReady()) throw new Error(`The '${name}' module can't be used before the app is ready`);
      return Reflect.get(target, member, receiver);
    },
  });

const electron = failOnMissingMembers("electron", {
  app,
  // On Linux, electron-updater uses this only to emit the event "before-quit-for-update".
  autoUpdater: new (Emitter.createClass("autoUpdater"))(),
  BrowserWindow,
  dialog: failBeforeReady("dialog", dialog),
  ipcMain,
  Menu: failOnMissingMembers("Menu", {
    setApplicationMenu() {},
    buildFromTemplate: (items: object[]) => ({ items }),
  }),
  net: failBeforeReady("net", net),
  Notification,
  powerMonitor: new (Emitter.createClass("powerMonitor"))(),
  safeStorage: failOnMissingMembers("safeStorage", safeStorage),
  screen: failBeforeReady("screen", screen),
  session: failBeforeReady("session", session),
  shell: failOnMissingMembers("shell", shell),
  webContents: failOnMissingMembers("webContents", webContents),
  WebContentsView,
  standIn,
  // These modules only exist in pages. Libraries read them to find out whether they run in the main process.
  contextBridge: undefined,
  ipcRenderer: undefined,
  webFrame: undefined,
});

/** Reads Electron's own options, which are in front of the app's path. */
function readCommandLine(argv: string[]) {
  const requiredFiles: string[] = [];
  let isInspected = false;
  let index = 0;
  for (; argv[index]?.startsWith("-"); index++) {
    if (argv[index] === "-r" || argv[index] === "--require") requiredFiles.push(argv[++index]);
    else if (argv[index].startsWith("--inspect")) isInspected = true;
  }
  return { requiredFiles, isInspected, appPath: resolve(argv[index] ?? ".") };
}

const argv = process.argv.slice(2);
const { requiredFiles, isInspected, appPath } = readCommandLine(argv);
if (isInspected) inspector.open(0);
process.argv = [process.argv[0], ...argv];
Object.assign(process, {
  type: "browser",
  // An installed app reads the address of its updates from `app-update.yml` in this folder.
  resourcesPath: process.env.RESOURCES_FOLDER ?? join(__dirname, "resources"),
});

type LoadModule = (name: string, ...rest: unknown[]) => unknown;
const moduleLoader = Module as unknown as { _load: LoadModule };
const loadModule = moduleLoader._load;
moduleLoader._load = (name, ...rest) =>
  name === "electron" ? electron : loadModule.call(Module, name, ...rest);

const require = createRequire(appPath);
app.readPackage(appPath);
for (const file of requiredFiles) require(resolve(file));
require(appPath);

// As in Electron, an error doesn't end the main process once it has started. It is logged if the app doesn't handle it.
const logUnhandledError = (event: string) => (error: unknown) => {
  if (process.listenerCount(event) === 1) console.error(error);
};
process.on("uncaughtException", logUnhandledError("uncaughtException"));
process.on("unhandledRejection", logUnhandledError("unhandledRejection"));

// Quitting lets pages save their data. If a page asks about unsaved text instead, nobody may see the question, so the app
// exits after three seconds.
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"])
  process.on(signal, () => {
    app.quit();
    setTimeout(() => app.exit(), 3000);
  });

setImmediate(() =>
  app.start().catch((error) => {
    console.error(error.message);
    process.exit(1);
  }),
);
