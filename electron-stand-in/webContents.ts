import type { WebContents as ElectronWebContents } from "electron";
import { createEvent, Emitter, markAsDestroyed } from "./emitter";
import { session } from "./session";

type Members = Partial<Omit<ElectronWebContents, keyof Emitter | "session" | "mainFrame">>;
type OpenHandler = Parameters<ElectronWebContents["setWindowOpenHandler"]>[0];

const allWebContents = new Map<number, WebContents>();
let lastId = 0;

/** The common base class for the web contents of windows and views. */
export class WebContents extends Emitter.createClass("webContents") implements Members {
  readonly id = ++lastId;
  readonly session;
  /** Chromium's id for the page. Empty for views, and until the page has opened. */
  targetId = "";
  protected url = "";
  #openHandler: OpenHandler = () => ({ action: "deny" });

  constructor(partition: string | undefined) {
    super();
    this.session = partition ? session.fromPartition(partition) : session.defaultSession;
    allWebContents.set(this.id, this);
  }

  getURL() {
    return this.url;
  }
  isDestroyed() {
    return false;
  }
  isCrashed() {
    return false;
  }
  setWindowOpenHandler(handler: OpenHandler) {
    this.#openHandler = handler;
  }

  /** Called when the page opens a URL in a new window. The main process decides what happens. */
  handleWindowRequest(url: string, frameName = "") {
    const referrer = { url: this.url, policy: "default" } as const;
    const response = this.#openHandler({
      url,
      frameName,
      features: "",
      disposition: "foreground-tab",
      referrer,
    });
    if (response.action === "allow")
      throw new Error("The stand-in for Electron doesn't support new windows for links.");
  }

  /** Returns whether the main process lets the page open another URL. */
  protected canNavigate(url: string): boolean {
    const event = createEvent({ url, isMainFrame: true, isSameDocument: false });
    this.emit("will-navigate", event, url);
    return !event.defaultPrevented;
  }

  destroy() {
    allWebContents.delete(this.id);
    this.emit("destroyed");
    markAsDestroyed(this);
  }
}

export const webContents = {
  fromId: (id: number) => allWebContents.get(id),
  getAllWebContents: () => [...allWebContents.values()],
  fromDevToolsTargetId: (targetId: string) =>
    [...allWebContents.values()].find((contents) => contents.targetId === targetId),
};
