import type {
  BrowserWindowConstructorOptions,
  BrowserWindow as ElectronBrowserWindow,
  Rectangle,
} from "electron";
import { app } from "./app";
import type { DevTools } from "./chromium";
import { createEvent, Emitter, markAsDestroyed } from "./emitter";
import { hasDisplay } from "./machine.mjs";
import { measureScreen, screen } from "./screen";
import type { WebContents } from "./webContents";
import { ContentView } from "./webContentsView";
import { WindowWebContents } from "./windowWebContents";

type Members = Partial<Omit<ElectronBrowserWindow, keyof Emitter | "webContents" | "contentView">>;

function fitToScreen(bounds: Rectangle, screen: Rectangle): Rectangle {
  const width = Math.min(bounds.width, screen.width);
  const height = Math.min(bounds.height, screen.height);
  const x = Math.max(screen.x, Math.min(bounds.x, screen.x + screen.width - width));
  const y = Math.max(screen.y, Math.min(bounds.y, screen.y + screen.height - height));
  return { x, y, width, height };
}

/** Stores the window's state itself, because there may be no display. Chromium's window gets the same state. */
export class BrowserWindow extends Emitter.createClass("BrowserWindow") implements Members {
  static #focusedWindow: BrowserWindow | null = null;
  static getAllWindows = () => [...app.windows];
  static getFocusedWindow = () => BrowserWindow.#focusedWindow;
  static fromId = (id: number) => [...app.windows].find((window) => window.id === id) ?? null;
  static fromWebContents = (webContents: WebContents) =>
    [...app.windows].find((window) => window.webContents === webContents) ?? null;

  readonly id: number;
  readonly contentView: ContentView;
  isFlashing = false;
  readonly #webContents: WindowWebContents;
  #bounds: Rectangle;
  #minimumSize: [number, number];
  #isVisible: boolean;
  #isMinimized = false;
  #isMaximized = false;
  #isReady = false;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super();
    const { width = 800, height = 600, minWidth = 0, minHeight = 0, webPreferences = {} } = options;
    const workArea = screen.getPrimaryDisplay().workArea;
    const { x = Math.round((workArea.width - width) / 2), y = Math.round((workArea.height - height) / 2) } =
      options;
    this.#bounds = { x, y, width, height };
    this.#minimumSize = [minWidth, minHeight];
    this.#isVisible = options.show !== false;
    this.#webContents = new WindowWebContents(this, webPreferences);
    this.contentView = new ContentView(this.#webContents);
    this.id = this.#webContents.id;
    app.windows.add(this);
    app.emit("web-contents-created", createEvent(), this.#webContents);
    app.emit("browser-window-created", createEvent(), this);
    if (this.#isVisible) this.focus();
  }

  get webContents() {
    return this.#webContents;
  }
  loadURL(url: string) {
    return this.#webContents.loadURL(url);
  }
  loadFile(file: string) {
    return this.#webContents.loadFile(file);
  }
  handleLoadedPage() {
    if (this.#isReady) return;
    this.#isReady = true;
    this.emit("ready-to-show", createEvent());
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
    this.#applyChange("resize");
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
    return BrowserWindow.#focusedWindow === this;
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
    BrowserWindow.#focusedWindow?.blur();
    BrowserWindow.#focusedWindow = this;
    if (hasDisplay) this.#webContents.bringToFront();
    this.emit("focus");
  }
  blur() {
    if (!this.isFocused()) return;
    BrowserWindow.#focusedWindow = null;
    this.emit("blur");
  }
  flashFrame(isFlashing: boolean) {
    this.isFlashing = isFlashing;
  }
  minimize() {
    if (this.#isMinimized) return;
    this.#isMinimized = true;
    this.blur();
    this.#applyChange("minimize");
  }
  restore() {
    if (!this.#isMinimized) return this.unmaximize();
    this.#isMinimized = false;
    this.#applyChange("restore");
    this.focus();
  }
  maximize() {
    if (this.#isMaximized) return;
    this.#isMaximized = true;
    this.#applyChange("maximize");
  }
  unmaximize() {
    if (!this.#isMaximized) return;
    this.#isMaximized = false;
    this.#applyChange("unmaximize");
  }

  /** Called when the user switches to this window, or from it to another one. */
  handleUserFocus(isFocused: boolean) {
    if (!hasDisplay) return;
    if (isFocused) this.focus();
    else this.blur();
  }

  #applyChange(event: string) {
    this.#webContents
      .getDevTools()
      .then((devTools) => this.applyBounds(devTools))
      // The window may have closed in the meantime.
      .catch(() => {});
    this.emit(event);
  }

  /** Gives Chromium's window the position and size that are stored here. */
  async applyBounds(devTools: DevTools): Promise<void> {
    const { windowId } = await devTools.send("Browser.getWindowForTarget");
    if (this.#isMinimized) {
      await devTools.send("Browser.setWindowBounds", { windowId, bounds: { windowState: "minimized" } });
      return;
    }
    if (hasDisplay) {
      await measureScreen(devTools);
      this.#bounds = fitToScreen(this.#bounds, screen.getPrimaryDisplay().workArea);
    }
    const { x: left, y: top, width, height } = this.getBounds();
    await devTools.send("Browser.setWindowBounds", { windowId, bounds: { windowState: "normal" } });
    await devTools.send("Browser.setWindowBounds", { windowId, bounds: { left, top } });
    // The size is without the frame that Chromium may add, because the app's window has no frame.
    await devTools.send("Browser.setContentsSize", { windowId, width, height });
    this.#webContents.fitToWindow();
  }

  async close() {
    const event = createEvent();
    this.emit("close", event);
    if (event.defaultPrevented) return;
    const canClose = await this.#webContents.dispatchBeforeUnload();
    // A second call may have closed the window in the meantime.
    if (canClose && !this.isDestroyed()) this.destroy();
  }
  /** Called when Chromium has closed the page, for example with the desktop's close button. The app can't prevent it. */
  handleClosedPage() {
    this.emit("close", createEvent());
    this.destroy();
  }
  destroy() {
    if (!app.windows.delete(this)) return;
    if (this.isFocused()) BrowserWindow.#focusedWindow = null;
    this.#webContents.destroy();
    markAsDestroyed(this);
    this.emit("closed");
    app.handleClosedWindow();
  }
}
