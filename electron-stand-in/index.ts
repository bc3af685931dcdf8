/** Takes the place of Electron's binary: the same command line, the host in plain Node, Chromium for its pages. */
import inspector from "node:inspector";
import { createRequire, Module } from "node:module";
import { resolve } from "node:path";
import { app } from "./app";
import { Emitter } from "./emitter";
import { ipcMain } from "./ipcMain";
import { named } from "./lacking";
import { webContents } from "./page";
import { safeStorage } from "./safeStorage";
import { screen } from "./screen";
import { session } from "./session";
import { openedLinks, shell } from "./shell";
import { BrowserWindow } from "./window";

const standIn = { openedLinks };

const electron = named("electron", {
  app,
  BrowserWindow,
  ipcMain,
  Menu: named("Menu", { setApplicationMenu() {} }),
  net: named("net", { fetch }),
  powerMonitor: new (Emitter.named("powerMonitor"))(),
  safeStorage: named("safeStorage", safeStorage),
  screen: named("screen", screen),
  session: named("session", session),
  shell: named("shell", shell),
  webContents: named("webContents", webContents),
  standIn,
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
Object.assign(process, { type: "browser", defaultApp: true });

type Load = (request: string, ...rest: unknown[]) => unknown;
const loader = Module as unknown as { _load: Load };
const load = loader._load;
loader._load = (request, ...rest) =>
  request === "electron" ? electron : load.call(Module, request, ...rest);

const require = createRequire(main);
app.describe(main);
const dataFolder = app.commandLine.getSwitchValue("user-data-dir");
if (dataFolder) app.setPath("userData", dataFolder);
for (const file of required) require(resolve(file));
require(main);
setImmediate(() => app.start(argv));
