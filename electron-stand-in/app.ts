import { existsSync, mkdirSync, readFileSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { dirname, isAbsolute, join } from "node:path";
import type { CommandLine, App as ElectronApp, LoginItemSettings } from "electron";
import { Chromium } from "./chromium";
import { createEvent, Emitter } from "./emitter";
import { acquireInstanceLock } from "./instanceLock";
import { failOnMissingMembers } from "./missingMembers";
import type { BrowserWindow } from "./window";

type Members = Partial<Omit<ElectronApp, keyof Emitter | "commandLine">>;

/** As in Electron, switches are read from the original command line, even if the app changes `process.argv`. */
const launchArguments = process.argv.slice(2);

class App extends Emitter.createClass("app") implements Members {
  readonly isPackaged = Boolean(process.env.ELECTRON_FORCE_IS_PACKAGED);
  /** The dock only exists on macOS. */
  readonly dock = undefined;
  readonly windows = new Set<BrowserWindow>();
  readonly #switches = new Map<string, string>();
  readonly #paths = new Map<string, string>();
  readonly #loginItem = { openAtLogin: false };
  #chromium: Chromium | undefined;
  #package = { folder: process.cwd(), name: "Electron", version: "0.0.0" };
  #badgeCount = 0;
  #isReady = false;
  #isQuitting = false;
  #hasInstanceLock = false;
  #resolveWhenReady!: () => void;
  readonly #whenReady = new Promise<void>((resolve) => {
    this.#resolveWhenReady = resolve;
  });

  /** Starts Chromium. The app's script runs first, because it can set the data folder and Chromium's switches. */
  async start(): Promise<void> {
    if (this.#isQuitting) return;
    const profile = join(this.getPath("userData"), "chromium");
    const downloads = this.getPath("downloads");
    mkdirSync(profile, { recursive: true });
    mkdirSync(downloads, { recursive: true });
    const ownSwitches = /^--(user-data-dir|inspect|no-sandbox)/;
    const chromium = new Chromium(profile, [
      ...[...this.#switches].map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`)),
      ...launchArguments.filter((argument) => argument.startsWith("--") && !ownSwitches.test(argument)),
    ]);
    this.#chromium = chromium;
    chromium.exited.then(() => this.#handleChromiumExit());
    const findWindow = (targetId: string | undefined) =>
      [...this.windows].find((window) => window.webContents.targetId === targetId);
    chromium.devTools.on("Target.targetCreated", ({ targetInfo: { openerId, targetId } }) => {
      if (!openerId) return;
      chromium
        .attach(targetId)
        // Playwright pauses each new page at first. Closing a paused page would freeze the page that has opened it.
        .then((page) => page.send("Runtime.runIfWaitingForDebugger"))
        .then(() => chromium.devTools.send("Target.closeTarget", { targetId }))
        // The page has already closed.
        .catch(() => {});
      findWindow(openerId)?.webContents.handleNewWindow();
    });
    chromium.devTools.on("Target.targetDestroyed", ({ targetId }) =>
      findWindow(targetId)?.handleClosedPage(),
    );
    await chromium.devTools.send("Target.setDiscoverTargets", { discover: true });
    const { product } = await chromium.devTools.send("Browser.getVersion");
    Object.defineProperty(process.versions, "chrome", { value: product.split("/")[1], enumerable: true });
    await chromium.devTools.send("Browser.setDownloadBehavior", {
      behavior: "allow",
      downloadPath: downloads,
    });
    this.#isReady = true;
    this.#resolveWhenReady();
    this.emit("ready", createEvent(), {});
  }

  get chromium(): Chromium {
    if (!this.#chromium) throw new Error("Cannot create BrowserWindow before app is ready");
    return this.#chromium;
  }

  /** Reads the app's folder, name and version from the nearest `package.json`. */
  readPackage(appPath: string): void {
    for (let folder = appPath; folder !== dirname(folder); folder = dirname(folder)) {
      try {
        const content = JSON.parse(readFileSync(join(folder, "package.json"), "utf8"));
        this.#package = {
          folder,
          name: content.productName ?? content.name ?? this.#package.name,
          version: content.version ?? this.#package.version,
        };
        return;
      } catch {
        // The file may be in a parent folder.
      }
    }
  }

  whenReady() {
    return this.#whenReady;
  }
  isReady() {
    return this.#isReady;
  }

  get name() {
    return this.#package.name;
  }
  set name(name: string) {
    this.#package.name = name;
  }
  getName() {
    return this.name;
  }
  getVersion() {
    return this.#package.version;
  }
  getAppPath() {
    return this.#package.folder;
  }

  getPath(name: Parameters<ElectronApp["getPath"]>[0]): string {
    const path = this.#paths.get(name);
    if (path) return path;
    const getDataFolder = () => this.getPath("userData");
    switch (name) {
      case "home":
        return homedir();
      case "appData":
        return process.env.XDG_CONFIG_HOME ?? join(homedir(), ".config");
      case "userData":
        return join(this.getPath("appData"), this.name);
      case "sessionData":
        return getDataFolder();
      // These folders are in the data folder, because several apps may run at the same time.
      case "downloads":
      case "documents":
      case "logs":
        return join(getDataFolder(), name);
      case "temp":
        return tmpdir();
      case "exe":
        return process.execPath;
      default:
        throw new Error(`Failed to get '${name}' path`);
    }
  }
  setPath(name: string, path: string) {
    if (!isAbsolute(path)) throw new Error("Path must be absolute");
    if (!existsSync(path)) throw new Error("Failed to set path");
    this.#paths.set(name, path);
  }

  readonly commandLine = failOnMissingMembers("commandLine", {
    appendSwitch: (name: string, value = "") => void this.#switches.set(name, value),
    hasSwitch: (name: string) =>
      this.#switches.has(name) ||
      launchArguments.some((argument) => argument === `--${name}` || argument.startsWith(`--${name}=`)),
    getSwitchValue: (name: string) =>
      this.#switches.get(name) ??
      launchArguments.find((argument) => argument.startsWith(`--${name}=`))?.slice(name.length + 3) ??
      "",
  } satisfies Partial<CommandLine>);

  requestSingleInstanceLock(additionalData?: Record<string, unknown>) {
    this.#hasInstanceLock ||= acquireInstanceLock(
      this.getPath("userData"),
      additionalData ?? null,
      async (start) => {
        await this.whenReady();
        this.emit("second-instance", createEvent(), start.argv, start.workingDirectory, start.additionalData);
      },
    );
    return this.#hasInstanceLock;
  }

  get badgeCount() {
    return this.#badgeCount;
  }
  set badgeCount(count: number) {
    this.#badgeCount = count;
  }
  getBadgeCount() {
    return this.#badgeCount;
  }
  setBadgeCount(count = 0) {
    if (!Number.isInteger(count))
      throw new TypeError(`Error processing argument at index 0, conversion failure from ${count}`);
    this.#badgeCount = count;
    return true;
  }

  getLoginItemSettings(): LoginItemSettings {
    // On Linux, Electron doesn't support this setting.
    const openAtLogin = this.#loginItem.openAtLogin && process.platform !== "linux";
    return {
      openAtLogin,
      wasOpenedAtLogin: false,
      executableWillLaunchAtLogin: openAtLogin,
      launchItems: [],
    } as unknown as LoginItemSettings;
  }
  setLoginItemSettings({ openAtLogin = false }: { openAtLogin?: boolean }) {
    this.#loginItem.openAtLogin = openAtLogin;
  }

  /** Closes all windows, then exits. If a window stays open, the app continues to run. */
  async quit() {
    if (this.#isQuitting) return;
    const event = createEvent();
    this.emit("before-quit", event);
    if (event.defaultPrevented) return;
    this.#isQuitting = true;
    await Promise.all([...this.windows].map((window) => window.close()));
    if (this.windows.size > 0) this.#isQuitting = false;
    else this.#finishQuitting();
  }

  exit(code = 0) {
    this.#isQuitting = true;
    for (const window of [...this.windows]) window.destroy();
    this.#exitProcess(code);
  }

  /** As in Electron, the app quits after its last window has closed, unless it listens to "window-all-closed". */
  handleClosedWindow() {
    if (this.windows.size > 0 || this.#isQuitting) return;
    if (!this.emit("window-all-closed")) this.quit();
  }

  #finishQuitting() {
    const event = createEvent();
    this.emit("will-quit", event);
    if (event.defaultPrevented) this.#isQuitting = false;
    else this.#exitProcess(0);
  }

  async #exitProcess(code: number) {
    this.emit("quit", createEvent(), code);
    const chromium = this.#chromium;
    if (chromium) {
      // Chromium gets three seconds to save the pages' data. Until it has exited, the data folder is in use.
      const killTimer = setTimeout(() => chromium.kill(), 3000);
      chromium.devTools.send("Browser.close").catch(() => {});
      await chromium.exited;
      clearTimeout(killTimer);
    }
    process.exit(code);
  }

  #handleChromiumExit() {
    if (this.#isQuitting || !this.#isReady) return;
    for (const window of [...this.windows]) window.destroy();
    this.quit();
  }
}

export const app = new App();
