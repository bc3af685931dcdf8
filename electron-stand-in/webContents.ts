import type { WebContents as ElectronWebContents } from "electron";
import { destroy, Emitter, preventable } from "./emitter";
import { session } from "./session";

type Members = Partial<Omit<ElectronWebContents, keyof Emitter | "session" | "mainFrame">>;
type OpenHandler = Parameters<ElectronWebContents["setWindowOpenHandler"]>[0];

const pages = new Map<number, WebContents>();
let lastId = 0;

/** What every page has, whether a window shows it or a view stands for it. */
export class WebContents extends Emitter.named("webContents") implements Members {
  readonly id = ++lastId;
  readonly session;
  /** Chromium's name for the page. */
  targetId = "";
  protected url = "";
  #openHandler: OpenHandler = () => ({ action: "deny" });

  constructor(partition: string | undefined) {
    super();
    this.session = partition ? session.fromPartition(partition) : session.defaultSession;
    pages.set(this.id, this);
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

  /** A link wants a window. */
  opens(url: string, frameName = "") {
    const referrer = { url: this.url, policy: "default" } as const;
    const answer = this.#openHandler({
      url,
      frameName,
      features: "",
      disposition: "foreground-tab",
      referrer,
    });
    if (answer.action === "allow") throw new Error("The stand-in for Electron opens no window for a link.");
  }

  /** Whether the host lets the page lead itself elsewhere. */
  protected canNavigate(url: string): boolean {
    const event = preventable({ url, isMainFrame: true, isSameDocument: false });
    this.emit("will-navigate", event, url);
    return !event.defaultPrevented;
  }

  /** The page is gone. */
  end() {
    pages.delete(this.id);
    this.emit("destroyed");
    destroy(this);
  }
}

export const webContents = {
  fromId: (id: number) => pages.get(id),
  getAllWebContents: () => [...pages.values()],
  fromDevToolsTargetId: (targetId: string) => [...pages.values()].find((page) => page.targetId === targetId),
};
