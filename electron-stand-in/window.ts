import { pathToFileURL } from "node:url";
import type {
  BrowserWindowConstructorOptions,
  BrowserWindow as ElectronBrowserWindow,
  Rectangle,
} from "electron";
import { app } from "./app";
import { Emitter, preventable } from "./emitter";
import { WebContents } from "./page";
import { screen } from "./screen";

type Members = Partial<Omit<ElectronBrowserWindow, keyof Emitter | "webContents">>;

/** A window whose state is kept here: no desktop may be there to ask. */
export class BrowserWindow extends Emitter.named("BrowserWindow") implements Members {
  static #focused: BrowserWindow | null = null;
  static getAllWindows = () => [...app.windows];
  static getFocusedWindow = () => BrowserWindow.#focused;
  static fromWebContents = (page: WebContents) => page.window;
  static fromId = (id: number) => [...app.windows].find((window) => window.id === id) ?? null;

  readonly #page: WebContents;
  readonly id: number;
  #bounds: Rectangle;
  #state: "normal" | "minimized" | "maximized" = "normal";
  #visible: boolean;
  #loaded = false;
  #destroyed = false;
  flashing = false;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super();
    const { width = 800, height = 600 } = options;
    const area = screen.getPrimaryDisplay().workArea;
    const { x = Math.round((area.width - width) / 2), y = Math.round((area.height - height) / 2) } = options;
    this.#bounds = { x, y, width, height };
    this.#visible = options.show !== false;
    this.#page = new WebContents(this, options.webPreferences ?? {});
    this.id = this.#page.id;
    app.windows.add(this);
    app.emit("browser-window-created", preventable(), this);
  }

  get webContents() {
    return this.#page;
  }

  pageLoaded() {
    if (this.#loaded) return;
    this.#loaded = true;
    this.emit("ready-to-show", preventable());
  }

  loadURL(url: string) {
    return this.#page.loadURL(url);
  }
  loadFile(file: string) {
    return this.loadURL(pathToFileURL(file).href);
  }

  getBounds() {
    return { ...this.#bounds };
  }
  isDestroyed() {
    return this.#destroyed;
  }
  isVisible() {
    return this.#visible;
  }
  isMinimized() {
    return this.#state === "minimized";
  }
  isMaximized() {
    return this.#state === "maximized";
  }
  isFocused() {
    return BrowserWindow.#focused === this;
  }

  show() {
    this.#visible = true;
    this.emit("show");
    this.focus();
  }
  hide() {
    this.#visible = false;
    this.emit("hide");
  }
  focus() {
    if (!this.#visible || this.isFocused()) return;
    BrowserWindow.#focused?.emit("blur");
    BrowserWindow.#focused = this;
    this.emit("focus");
  }
  flashFrame(flashing: boolean) {
    this.flashing = flashing;
  }
  minimize() {
    this.#state = "minimized";
    this.emit("minimize");
  }
  maximize() {
    this.#state = "maximized";
    this.emit("maximize");
  }
  unmaximize() {
    this.#state = "normal";
    this.emit("unmaximize");
  }
  restore() {
    this.#state = "normal";
    this.emit("restore");
  }

  close() {
    const event = preventable();
    this.emit("close", event);
    if (!event.defaultPrevented) this.destroy();
  }
  destroy() {
    if (this.#destroyed) return;
    this.#destroyed = true;
    app.windows.delete(this);
    app.chromium.devTools.send("Target.closeTarget", { targetId: this.#page.targetId }).catch(() => {});
    this.emit("closed");
    app.windowClosed();
  }
}
