import type {
  BrowserWindowConstructorOptions,
  BrowserWindow as ElectronBrowserWindow,
  Rectangle,
} from "electron";
import { app } from "./app";
import type { DevTools } from "./chromium";
import { destroy, Emitter, preventable } from "./emitter";
import { hasDisplay } from "./machine.mjs";
import { WindowPage } from "./page";
import { measureScreen, screen } from "./screen";
import { ContentView } from "./view";
import type { WebContents } from "./webContents";

type Members = Partial<Omit<ElectronBrowserWindow, keyof Emitter | "webContents" | "contentView">>;

function withinScreen(bounds: Rectangle, screen: Rectangle): Rectangle {
  const width = Math.min(bounds.width, screen.width);
  const height = Math.min(bounds.height, screen.height);
  const x = Math.max(screen.x, Math.min(bounds.x, screen.x + screen.width - width));
  const y = Math.max(screen.y, Math.min(bounds.y, screen.y + screen.height - height));
  return { x, y, width, height };
}

/** A window. Its state is kept here, since there may be no desktop to ask; Chromium's follows. */
export class BrowserWindow extends Emitter.named("BrowserWindow") implements Members {
  static #focused: BrowserWindow | null = null;
  static getAllWindows = () => [...app.windows];
  static getFocusedWindow = () => BrowserWindow.#focused;
  static fromId = (id: number) => [...app.windows].find((window) => window.id === id) ?? null;
  static fromWebContents = (page: WebContents) =>
    [...app.windows].find((window) => window.webContents === page) ?? null;

  readonly id: number;
  readonly contentView: ContentView;
  isFlashing = false;
  readonly #page: WindowPage;
  #bounds: Rectangle;
  #minimumSize: [number, number];
  #isVisible: boolean;
  #isMinimized = false;
  #isMaximized = false;
  #isReady = false;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super();
    const { width = 800, height = 600, minWidth = 0, minHeight = 0, webPreferences = {} } = options;
    const area = screen.getPrimaryDisplay().workArea;
    const { x = Math.round((area.width - width) / 2), y = Math.round((area.height - height) / 2) } = options;
    this.#bounds = { x, y, width, height };
    this.#minimumSize = [minWidth, minHeight];
    this.#isVisible = options.show !== false;
    this.#page = new WindowPage(this, webPreferences);
    this.contentView = new ContentView(this.#page);
    this.id = this.#page.id;
    app.windows.add(this);
    app.emit("web-contents-created", preventable(), this.#page);
    app.emit("browser-window-created", preventable(), this);
    if (this.#isVisible) this.focus();
  }

  get webContents() {
    return this.#page;
  }
  loadURL(url: string) {
    return this.#page.loadURL(url);
  }
  loadFile(file: string) {
    return this.#page.loadFile(file);
  }
  pageLoaded() {
    if (this.#isReady) return;
    this.#isReady = true;
    this.emit("ready-to-show", preventable());
  }

  getBounds(): Rectangle {
    return this.#isMaximized ? screen.getPrimaryDisplay().workArea : { ...this.#bounds };
  }
  getNormalBounds() {
    return { ...this.#bounds };
  }
  setBounds(bounds: Partial<Rectangle>) {
    this.#bounds = { ...this.#bounds, ...bounds };
    this.#isMaximized = false;
    this.#changed("resize");
  }
  getSize() {
    const { width, height } = this.getBounds();
    return [width, height];
  }
  setSize(width: number, height: number) {
    this.setBounds({ width, height });
  }
  getMinimumSize() {
    return [...this.#minimumSize];
  }
  setMinimumSize(width: number, height: number) {
    this.#minimumSize = [width, height];
  }

  isDestroyed() {
    return false;
  }
  isVisible() {
    return this.#isVisible;
  }
  isMinimized() {
    return this.#isMinimized;
  }
  isMaximized() {
    return this.#isMaximized && !this.#isMinimized;
  }
  isFocused() {
    return BrowserWindow.#focused === this;
  }

  show() {
    if (!this.#isVisible) {
      this.#isVisible = true;
      this.emit("show");
    }
    this.focus();
  }
  hide() {
    if (!this.#isVisible) return;
    this.#isVisible = false;
    this.blur();
    this.emit("hide");
  }
  focus() {
    if (!this.#isVisible || this.#isMinimized || this.isFocused()) return;
    BrowserWindow.#focused?.blur();
    BrowserWindow.#focused = this;
    if (hasDisplay) this.#page.bringToFront();
    this.emit("focus");
  }
  blur() {
    if (!this.isFocused()) return;
    BrowserWindow.#focused = null;
    this.emit("blur");
  }
  flashFrame(isFlashing: boolean) {
    this.isFlashing = isFlashing;
  }
  minimize() {
    if (this.#isMinimized) return;
    this.#isMinimized = true;
    this.blur();
    this.#changed("minimize");
  }
  restore() {
    if (!this.#isMinimized) return this.unmaximize();
    this.#isMinimized = false;
    this.#changed("restore");
    this.focus();
  }
  maximize() {
    if (this.#isMaximized) return;
    this.#isMaximized = true;
    this.#changed("maximize");
  }
  unmaximize() {
    if (!this.#isMaximized) return;
    this.#isMaximized = false;
    this.#changed("unmaximize");
  }

  /** The user came to the window, or left it for another program's. */
  userFocused(isFocused: boolean) {
    if (!hasDisplay) return;
    if (isFocused) this.focus();
    else this.blur();
  }

  #changed(event: string) {
    this.#page
      .devTools()
      .then((devTools) => this.place(devTools))
      // Closed meanwhile.
      .catch(() => {});
    this.emit(event);
  }

  /** Gives Chromium's window the place and size that this one has. */
  async place(devTools: DevTools): Promise<void> {
    const { windowId } = await devTools.send("Browser.getWindowForTarget");
    if (this.#isMinimized) {
      await devTools.send("Browser.setWindowBounds", { windowId, bounds: { windowState: "minimized" } });
      return;
    }
    if (hasDisplay) {
      await measureScreen(devTools);
      this.#bounds = withinScreen(this.#bounds, screen.getPrimaryDisplay().workArea);
    }
    const { x: left, y: top, width, height } = this.getBounds();
    await devTools.send("Browser.setWindowBounds", { windowId, bounds: { windowState: "normal" } });
    await devTools.send("Browser.setWindowBounds", { windowId, bounds: { left, top } });
    // The frame that Chromium may add doesn't count: the window has none of its own.
    await devTools.send("Browser.setContentsSize", { windowId, width, height });
    this.#page.resized();
  }

  async close() {
    const event = preventable();
    this.emit("close", event);
    if (event.defaultPrevented) return;
    const leaves = await this.#page.leave();
    // A second press may have come meanwhile.
    if (leaves && !this.isDestroyed()) this.destroy();
  }
  /** The desktop's own button, or Chromium's end, asks nobody. */
  closedByUser() {
    this.emit("close", preventable());
    this.destroy();
  }
  destroy() {
    if (!app.windows.delete(this)) return;
    if (this.isFocused()) BrowserWindow.#focused = null;
    this.#page.end();
    destroy(this);
    this.emit("closed");
    app.windowClosed();
  }
}
