import type { View as ElectronView, Rectangle, WebContentsViewConstructorOptions } from "electron";
import { Emitter, preventable } from "./emitter";
import type { WindowPage } from "./page";
import { Partition } from "./session";
import { WebContents } from "./webContents";

type Members = Partial<Omit<ElectronView, keyof Emitter | "children" | "addChildView" | "removeChildView">>;

/** The page of a view. It loads nothing, but hears and tells all that passes between it and the host. */
class ViewPage extends WebContents {
  /** As with Electron, a later change to the session's user agent doesn't reach this page. */
  readonly #userAgent = this.session instanceof Partition ? this.session.getUserAgent() : "";

  async loadURL(url: string) {
    this.url = url;
    this.emit("did-navigate", preventable(), url, 200, "OK");
    this.emit("did-finish-load", preventable());
  }
  reload() {
    this.loadURL(this.url);
  }
  getUserAgent() {
    return this.#userAgent;
  }
  close() {
    this.end();
  }
}

/** A web page over the window's own: here a box that names its address. */
export class WebContentsView extends Emitter.named("WebContentsView") implements Members {
  readonly #page: ViewPage;
  #bounds: Rectangle = { x: 0, y: 0, width: 0, height: 0 };
  #visible = true;
  parent: ContentView | undefined;

  constructor({ webPreferences }: WebContentsViewConstructorOptions = {}) {
    super();
    this.#page = new ViewPage(webPreferences?.partition);
    this.#page.on("did-finish-load", () => this.parent?.draw());
  }
  get webContents() {
    return this.#page.isDestroyed() ? undefined : this.#page;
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
    this.parent?.draw();
  }
  getVisible() {
    return this.#visible;
  }
  setVisible(visible: boolean) {
    this.#visible = visible;
    this.parent?.draw();
  }
}

/** What lies over a window's page, the topmost last. */
export class ContentView extends Emitter.named("contentView") {
  readonly children: WebContentsView[] = [];
  readonly #page: WindowPage;

  constructor(page: WindowPage) {
    super();
    this.#page = page;
  }
  addChildView(view: WebContentsView) {
    view.parent?.removeChildView(view);
    this.children.push(view);
    view.parent = this;
    this.draw();
  }
  removeChildView(view: WebContentsView) {
    if (view.parent !== this) return;
    this.children.splice(this.children.indexOf(view), 1);
    view.parent = undefined;
    this.draw();
  }
  draw() {
    if (this.#page.isDestroyed()) return;
    const visible = this.children.filter((view) => view.getVisible());
    this.#page.drawViews(
      visible.map((view) => ({ ...view.getBounds(), text: view.webContents?.getURL() ?? "" })),
    );
  }
}
