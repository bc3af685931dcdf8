import { pathToFileURL } from "node:url";
import type {
  WebContents as ElectronWebContents,
  IpcMainInvokeEvent,
  WebPreferences,
  WindowOpenHandlerResponse,
} from "electron";
import { app } from "./app";
import type { DevTools } from "./chromium";
import { Emitter, preventable } from "./emitter";
import { ipcMain } from "./ipcMain";
import { pageScript, toHost, toPage } from "./pageScript";
import { session } from "./session";
import type { BrowserWindow } from "./window";
import { pack, unpack } from "./wire";

type Members = Partial<Omit<ElectronWebContents, keyof Emitter | "session">>;
type OpenHandler = Parameters<ElectronWebContents["setWindowOpenHandler"]>[0];

/** A window's page: a target of Chromium's that runs the bridge script before its own scripts. */
export class WebContents extends Emitter.named("webContents") implements Members {
  static readonly all = new Map<number, WebContents>();
  readonly id = WebContents.all.size + 1;
  readonly session = session.defaultSession;
  targetId = "";
  readonly #attached: Promise<DevTools>;
  #openHandler: OpenHandler = () => ({ action: "deny" });
  #url = "";
  #title = "";
  #zoomFactor = 1;
  #ledByHost = false;
  #context: number | undefined;

  constructor(
    readonly window: BrowserWindow,
    preferences: WebPreferences,
  ) {
    super();
    WebContents.all.set(this.id, this);
    this.#attached = this.#open(preferences);
    // Whoever uses the page is told; alone it must not end the app.
    this.#attached.catch(() => {});
  }

  async #open(preferences: WebPreferences): Promise<DevTools> {
    const { chromium } = app;
    const { width, height } = this.window.getBounds();
    const { targetId } = process.env.DISPLAY
      ? await appWindow(this.id, width, height)
      : await chromium.devTools.send("Target.createTarget", {
          url: "about:blank",
          newWindow: true,
          width,
          height,
        });
    this.targetId = targetId;
    const devTools = await chromium.attach(targetId);
    this.#listen(devTools);
    await Promise.all([
      devTools.send("Page.enable"),
      devTools.send("Runtime.enable"),
      devTools.send("Runtime.addBinding", { name: toHost }),
      devTools.send("Page.addScriptToEvaluateOnNewDocument", { source: pageScript(preferences.preload) }),
      devTools.send("Fetch.enable", { patterns: [{ urlPattern: "*", resourceType: "Document" }] }),
      devTools.send("Target.setAutoAttach", {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
      }),
    ]);
    return devTools;
  }

  /** The page's commands, for what drives it from here. */
  devTools(): Promise<DevTools> {
    return this.#attached;
  }

  #listen(devTools: DevTools): void {
    devTools.on("Runtime.bindingCalled", ({ payload, executionContextId }) => {
      this.#context = executionContextId;
      const [kind, ...values] = unpack(payload) as [string, ...never[]];
      this.#told(kind, values);
    });
    devTools.on("Fetch.requestPaused", ({ requestId, request, frameId }) => {
      const refused = frameId === this.targetId && !this.#mayNavigate(request.url);
      const answer = refused
        ? devTools.send("Fetch.failRequest", { requestId, errorReason: "Aborted" })
        : devTools.send("Fetch.continueRequest", { requestId });
      answer.catch(() => {});
    });
    devTools.on("Page.windowOpen", ({ url, windowName }) => {
      this.#openHandler({
        url,
        frameName: windowName,
        features: "",
        disposition: "new-window",
        referrer: { url: this.#url, policy: "default" },
      } as Parameters<OpenHandler>[0]);
    });
    devTools.on("Target.attachedToTarget", ({ sessionId, targetInfo }) => {
      const { chromium } = app;
      const done =
        targetInfo.type === "page"
          ? chromium.devTools.send("Target.closeTarget", { targetId: targetInfo.targetId })
          : chromium.attached(sessionId).send("Runtime.runIfWaitingForDebugger");
      done.catch(() => {});
    });
    devTools.on("Page.frameNavigated", ({ frame }) => {
      if (frame.parentId) return;
      this.#url = frame.url;
      this.emit("did-navigate", preventable(), frame.url, 200, "OK");
    });
    devTools.on("Page.domContentEventFired", () => this.emit("dom-ready", preventable()));
    devTools.on("Page.loadEventFired", () => {
      if (this.#url === "" || this.#url === "about:blank") return;
      this.window.pageLoaded();
      this.emit("did-finish-load", preventable());
    });
  }

  /** Only where the page or the user leads it somewhere is the host asked. */
  #mayNavigate(url: string): boolean {
    if (this.#ledByHost) {
      this.#ledByHost = false;
      return true;
    }
    const event = preventable({ url });
    this.emit("will-navigate", event, url);
    return !event.defaultPrevented;
  }

  #told(kind: string, values: never[]): void {
    if (kind === "invoke") this.#invoked(...(values as unknown as [number, string, ...unknown[]]));
    else if (kind === "send") ipcMain.emit(values[0], this.#event(), ...values.slice(1));
    else if (kind === "zoom") this.#zoomFactor = values[0];
    else if (kind === "new page") this.#zoomFactor = 1;
  }

  #event(): IpcMainInvokeEvent {
    return preventable({
      sender: this,
      senderFrame: { url: this.#url, parent: null },
      frameId: 1,
      processId: this.id,
    }) as unknown as IpcMainInvokeEvent;
  }

  async #invoked(id: number, channel: string, ...values: unknown[]): Promise<void> {
    const context = this.#context;
    try {
      const answer = await ipcMain.invoke(this.#event(), channel, values);
      await this.#callPage("answer", [id, pack(answer)], context);
    } catch (error) {
      const message = `Error invoking remote method '${channel}': ${error}`;
      await this.#callPage("refuse", [id, message], context);
    }
  }

  /** A page that has gone meanwhile hears nothing, as with Electron. */
  async #callPage(member: string, values: unknown[], executionContextId = this.#context): Promise<void> {
    try {
      const devTools = await this.#attached;
      await devTools.send("Runtime.callFunctionOn", {
        functionDeclaration: `(member, ...values) => ${toPage}[member](...values)`,
        arguments: [member, ...values].map((value) => ({ value })),
        executionContextId,
      });
    } catch {}
  }

  send(channel: string, ...values: unknown[]) {
    this.#callPage("event", [channel, pack(values)]);
  }

  async loadURL(url: string) {
    const devTools = await this.#attached;
    const loaded = new Promise((resolve) => this.once("did-finish-load", resolve));
    this.#ledByHost = true;
    const { errorText } = await devTools.send("Page.navigate", { url });
    if (errorText) {
      this.emit("did-fail-load", preventable(), -2, errorText, url, true);
      throw new Error(`${errorText} loading '${url}'`);
    }
    await loaded;
  }
  loadFile(file: string) {
    return this.loadURL(pathToFileURL(file).href);
  }
  getURL() {
    return this.#url;
  }
  getTitle() {
    return this.#title;
  }
  getZoomFactor() {
    return this.#zoomFactor;
  }
  isDestroyed() {
    return this.window.isDestroyed();
  }
  isCrashed() {
    return false;
  }
  setWindowOpenHandler(handler: (details: Parameters<OpenHandler>[0]) => WindowOpenHandlerResponse) {
    this.#openHandler = handler;
  }
  close() {
    this.window.close();
  }
}

/** A window without tabs, told from others by its first address. */
function appWindow(id: number, width: number, height: number): Promise<{ targetId: string }> {
  const { chromium } = app;
  const url = `data:text/html,${id}`;
  return new Promise((resolve) => {
    const look = ({ targetInfo }: { targetInfo: { targetId: string; url: string; type: string } }) => {
      if (targetInfo.url !== url || targetInfo.type !== "page") return;
      chromium.devTools.off("Target.targetCreated", look);
      chromium.devTools.off("Target.targetInfoChanged", look);
      resolve(targetInfo);
    };
    chromium.devTools.on("Target.targetCreated", look);
    chromium.devTools.on("Target.targetInfoChanged", look);
    chromium.openAppWindow(url, width, height);
  });
}

export const webContents = {
  fromId: (id: number) => WebContents.all.get(id),
  getAllWebContents: () => [...WebContents.all.values()],
  fromDevToolsTargetId: (targetId: string) =>
    [...WebContents.all.values()].find((page) => page.targetId === targetId),
};
