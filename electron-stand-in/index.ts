/** Takes the place of Electron's binary: the same command line, the host in plain Node, Chromium for its pages. */
import inspector from "node:inspector";
import { createRequire, Module } from "node:module";
import { join, resolve } from "node:path";
import { app } from "./app";
import { dialog } from "./dialogs";
import { Emitter } from "./emitter";
import { ipcMain } from "./ipcMain";
import { named } from "./lacking";
import { net } from "./net";
import { Notification } from "./notification";
import { safeStorage } from "./safeStorage";
import { screen } from "./screen";
import { session } from "./session";
import { shell } from "./shell";
import { standIn } from "./standIn";
import { WebContentsView } from "./view";
import { webContents } from "./webContents";
import { BrowserWindow } from "./window";

/** A module that Electron refuses before the app is ready. */
const onceReady = <T extends object>(name: string, members: T): T =>
  new Proxy(named(name, members), {
    get(target, member, receiver) {
      if (!app.isReady()) throw new Error(`The '${name}' module can't be used before the app is ready`);
      return Reflect.get(target, member, receiver);
    },
  });

const electron = named("electron", {
  app,
  // The system's own updater. On Linux it only tells that the app quits for one.
  autoUpdater: new (Emitter.named("autoUpdater"))(),
  BrowserWindow,
  dialog: onceReady("dialog", dialog),
  ipcMain,
  Menu: named("Menu", { setApplicationMenu() {}, buildFromTemplate: (items: object[]) => ({ items }) }),
  net: onceReady("net", net),
  Notification,
  powerMonitor: new (Emitter.named("powerMonitor"))(),
  safeStorage: named("safeStorage", safeStorage),
  screen: onceReady("screen", screen),
  session: onceReady("session", session),
  shell: named("shell", shell),
  webContents: named("webContents", webContents),
  WebContentsView,
  standIn,
  // Only pages have these, and libraries ask for them to learn where they run.
  contextBridge: undefined,
  ipcRenderer: undefined,
  webFrame: undefined,
});

/** What stands before the app's own path is meant for Electron. */
function readCommandLine(argv: string[]) {
  const required: string[] = [];
  let inspect = false;
  let next = 0;
  for (; argv[next]?.startsWith("-"); next++) {
    if (argv[next] === "-r" || argv[next] === "--require") required.push(argv[++next]);
    else if (argv[next].startsWith("--inspect")) inspect = true;
  }
  return { required, inspect, main: resolve(argv[next] ?? ".") };
}

const argv = process.argv.slice(2);
const { required, inspect, main } = readCommandLine(argv);
if (inspect) inspector.open(0);
process.argv = [process.argv[0], ...argv];
Object.assign(process, {
  type: "browser",
  // Where an installed app finds the address of its updates.
  resourcesPath: process.env.RESOURCES_FOLDER ?? join(__dirname, "resources"),
});

type Load = (request: string, ...rest: unknown[]) => unknown;
const loader = Module as unknown as { _load: Load };
const load = loader._load;
loader._load = (request, ...rest) =>
  request === "electron" ? electron : load.call(Module, request, ...rest);

const require = createRequire(main);
app.describe(main);
for (const file of required) require(resolve(file));
require(main);

// A fault in the running host doesn't end it, as with Electron; one that keeps it from starting does.
const report = (event: string) => (error: unknown) => {
  if (process.listenerCount(event) === 1) console.error(error);
};
process.on("uncaughtException", report("uncaughtException"));
process.on("unhandledRejection", report("unhandledRejection"));

// The page may save something before it goes, or ask about what was typed, which whoever sends a signal may not see.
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
