import { existsSync, mkdirSync, readFileSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { dirname, isAbsolute, join } from "node:path";
import type { CommandLine, App as ElectronApp, LoginItemSettings } from "electron";
import { Chromium } from "./chromium";
import { Emitter, preventable } from "./emitter";
import { takeInstanceLock } from "./instanceLock";
import { named } from "./lacking";
import type { BrowserWindow } from "./window";

type Members = Partial<Omit<ElectronApp, keyof Emitter | "commandLine">>;

/** As it was typed. The host may change `process.argv`, Electron's own memory stays. */
const commandLine = process.argv.slice(2);

class App extends Emitter.named("app") implements Members {
  readonly isPackaged = Boolean(process.env.ELECTRON_FORCE_IS_PACKAGED);
  /** There is one on macOS only. */
  readonly dock = undefined;
  readonly windows = new Set<BrowserWindow>();
  readonly #switches = new Map<string, string>();
  readonly #paths = new Map<string, string>();
  readonly #loginItem = { openAtLogin: false };
  #chromium: Chromium | undefined;
  #package = { folder: process.cwd(), name: "Electron", version: "0.0.0" };
  #badgeCount = 0;
  #ready = false;
  #quitting = false;
  #holdsLock = false;
  #setReady!: () => void;
  readonly #whenReady = new Promise<void>((done) => {
    this.#setReady = done;
  });

  /** Starts Chromium once the host's script has run, which may still choose the data folder and switches. */
  async start(): Promise<void> {
    if (this.#quitting) return;
    const profile = join(this.getPath("userData"), "chromium");
    const downloads = this.getPath("downloads");
    mkdirSync(profile, { recursive: true });
    mkdirSync(downloads, { recursive: true });
    const own = /^--(user-data-dir|inspect|no-sandbox)/;
    const chromium = new Chromium(profile, [
      ...[...this.#switches].map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`)),
      ...commandLine.filter((argument) => argument.startsWith("--") && !own.test(argument)),
    ]);
    this.#chromium = chromium;
    chromium.ended.then(() => this.#withoutChromium());
    const windowOf = (page: string | undefined) =>
      [...this.windows].find((window) => window.webContents.targetId === page);
    chromium.devTools.on("Target.targetCreated", ({ targetInfo: { openerId, targetId } }) => {
      if (!openerId) return;
      chromium
        .attach(targetId)
        // Whoever drives the pages from outside holds each new one at first. Closed while held, it would freeze its opener.
        .then((page) => page.send("Runtime.runIfWaitingForDebugger"))
        .then(() => chromium.devTools.send("Target.closeTarget", { targetId }))
        // It closed by itself.
        .catch(() => {});
      windowOf(openerId)?.webContents.openedWindow();
    });
    chromium.devTools.on("Target.targetDestroyed", ({ targetId }) => windowOf(targetId)?.closedByUser());
    await chromium.devTools.send("Target.setDiscoverTargets", { discover: true });
    const { product } = await chromium.devTools.send("Browser.getVersion");
    Object.defineProperty(process.versions, "chrome", { value: product.split("/")[1], enumerable: true });
    await chromium.devTools.send("Browser.setDownloadBehavior", {
      behavior: "allow",
      downloadPath: downloads,
    });
    this.#ready = true;
    this.#setReady();
    this.emit("ready", preventable(), {});
  }

  get chromium(): Chromium {
    if (!this.#chromium) throw new Error("Cannot create BrowserWindow before app is ready");
    return this.#chromium;
  }

  /** The app's own package: its folder and what it calls itself. */
  describe(main: string): void {
    for (let folder = main; folder !== dirname(folder); folder = dirname(folder)) {
      try {
        const found = JSON.parse(readFileSync(join(folder, "package.json"), "utf8"));
        this.#package = {
          folder,
          name: found.productName ?? found.name ?? this.#package.name,
          version: found.version ?? this.#package.version,
        };
        return;
      } catch {
        // The package file may lie further up.
      }
    }
  }

  whenReady() {
    return this.#whenReady;
  }
  isReady() {
    return this.#ready;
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
    const chosen = this.#paths.get(name);
    if (chosen) return chosen;
    const data = () => this.getPath("userData");
    switch (name) {
      case "home":
        return homedir();
      case "appData":
        return process.env.XDG_CONFIG_HOME ?? join(homedir(), ".config");
      case "userData":
        return join(this.getPath("appData"), this.name);
      case "sessionData":
        return data();
      // Inside the data folder, so that apps that run side by side don't see each other's files.
      case "downloads":
      case "documents":
      case "logs":
        return join(data(), name);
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

  readonly commandLine = named("commandLine", {
    appendSwitch: (name: string, value = "") => void this.#switches.set(name, value),
    hasSwitch: (name: string) =>
      this.#switches.has(name) ||
      commandLine.some((given) => given === `--${name}` || given.startsWith(`--${name}=`)),
    getSwitchValue: (name: string) =>
      this.#switches.get(name) ??
      commandLine.find((given) => given.startsWith(`--${name}=`))?.slice(name.length + 3) ??
      "",
  } satisfies Partial<CommandLine>);

  requestSingleInstanceLock(additionalData?: Record<string, unknown>) {
    this.#holdsLock ||= takeInstanceLock(this.getPath("userData"), additionalData ?? null, async (start) => {
      await this.whenReady();
      this.emit("second-instance", preventable(), start.argv, start.workingDirectory, start.additionalData);
    });
    return this.#holdsLock;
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
    // Electron knows no such setting on Linux.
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

  /** Asks every window; one that refuses to close ends the quitting. */
  async quit() {
    if (this.#quitting) return;
    const event = preventable();
    this.emit("before-quit", event);
    if (event.defaultPrevented) return;
    this.#quitting = true;
    await Promise.all([...this.windows].map((window) => window.close()));
    if (this.windows.size > 0) this.#quitting = false;
    else this.#quitWithoutWindows();
  }

  exit(code = 0) {
    this.#quitting = true;
    for (const window of [...this.windows]) window.destroy();
    this.#end(code);
  }

  /** The last window has closed by itself. Quitting asks for no further event then. */
  windowClosed() {
    if (this.windows.size > 0 || this.#quitting) return;
    if (!this.emit("window-all-closed")) this.quit();
  }

  #quitWithoutWindows() {
    const event = preventable();
    this.emit("will-quit", event);
    if (event.defaultPrevented) this.#quitting = false;
    else this.#end(0);
  }

  async #end(code: number) {
    this.emit("quit", preventable(), code);
    const chromium = this.#chromium;
    if (chromium) {
      // Closed in order, it writes the page's storage; its folder is at rest before this process ends.
      const patience = setTimeout(() => chromium.kill(), 3000);
      chromium.devTools.send("Browser.close").catch(() => {});
      await chromium.ended;
      clearTimeout(patience);
    }
    process.exit(code);
  }

  #withoutChromium() {
    if (this.#quitting || !this.#ready) return;
    for (const window of [...this.windows]) window.destroy();
    this.quit();
  }
}

export const app = new App();
