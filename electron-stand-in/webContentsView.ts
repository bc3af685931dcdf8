import type { View as ElectronView, Rectangle, WebContentsViewConstructorOptions } from "electron";
import { createEvent, Emitter } from "./emitter";
import { Partition } from "./session";
import { WebContents } from "./webContents";
import type { WindowWebContents } from "./windowWebContents";

type Members = Partial<Omit<ElectronView, keyof Emitter | "children" | "addChildView" | "removeChildView">>;

/** The web contents of a view. They don't load pages, but store the URL and emit the same events. */
class ViewWebContents extends WebContents {
  /** As in Electron, the user agent stays the same if the session's user agent changes later. */
  readonly #userAgent = this.session instanceof Partition ? this.session.getUserAgent() : "";

  async loadURL(url: string) {
    this.url = url;
    this.emit("did-navigate", createEvent(), url, 200, "OK");
    this.emit("did-finish-load", createEvent());
  }
  reload() {
    this.loadURL(this.url);
  }
  getUserAgent() {
    return this.#userAgent;
  }
  close() {
    this.destroy();
  }
}

/** A web page over the window's own page. The stand-in only draws a box with its URL. */
export class WebContentsView extends Emitter.createClass("WebContentsView") implements Members {
  readonly #webContents: ViewWebContents;
  #bounds: Rectangle = { x: 0, y: 0, width: 0, height: 0 };
  #isVisible = true;
  parent: ContentView | undefined;

  constructor({ webPreferences }: WebContentsViewConstructorOptions = {}) {
    super();
    this.#webContents = new ViewWebContents(webPreferences?.partition);
    this.#webContents.on("did-finish-load", () => this.parent?.drawViews());
  }
  get webContents() {
    return this.#webContents.isDestroyed() ? undefined : this.#webContents;
  }
  getBounds() {
    return { ...this.#bounds };
  }
  setBounds({ x, y, width, height }: Rectangle) {
    this.#bounds = {
      x: Math.round(x),
      y: Math.round(y),
      width: Math.round(width),
      height: Math.round(height),
    };
    this.parent?.drawViews();
  }
  getVisible() {
    return this.#isVisible;
  }
  setVisible(isVisible: boolean) {
    this.#isVisible = isVisible;
    this.parent?.drawViews();
  }
}

/** The views over a window's page. The last one is on top. */
export class ContentView extends Emitter.createClass("contentView") {
  readonly children: WebContentsView[] = [];
  readonly #webContents: WindowWebContents;

  constructor(webContents: WindowWebContents) {
    super();
    this.#webContents = webContents;
  }
  addChildView(view: WebContentsView) {
    view.parent?.removeChildView(view);
    this.children.push(view);
    view.parent = this;
    this.drawViews();
  }
  removeChildView(view: WebContentsView) {
    if (view.parent !== this) return;
    this.children.splice(this.children.indexOf(view), 1);
    view.parent = undefined;
    this.drawViews();
  }
  drawViews() {
    if (this.#webContents.isDestroyed()) return;
    const visibleViews = this.children.filter((view) => view.getVisible());
    this.#webContents.drawViews(
      visibleViews.map((view) => ({ ...view.getBounds(), text: view.webContents?.getURL() ?? "" })),
    );
  }
}
