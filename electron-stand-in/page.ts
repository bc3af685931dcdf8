import { pathToFileURL } from "node:url";
import { promisify } from "node:util";
import { deflateRaw } from "node:zlib";
import type { IpcMainInvokeEvent, WebPreferences } from "electron";
import { app } from "./app";
import type { DevTools } from "./chromium";
import { preventable } from "./emitter";
import { ipcMain } from "./ipcMain";
import { hasDisplay } from "./machine.mjs";
import { type DrawnView, pageScript, toHost, toPage } from "./pageScript";
import type { Header } from "./session";
import { WebContents } from "./webContents";
import type { BrowserWindow } from "./window";
import { pack, unpack } from "./wire";

const compress = promisify(deflateRaw);
/** From here on Chromium reads a text more slowly than both sides compress it. */
const LONG = 50_000;

/** A window's page: it runs in Chromium, the bridge script before its own scripts. */
export class WindowPage extends WebContents {
  readonly mainFrame = { parent: null, url: "" };
  readonly #opened: Promise<DevTools>;
  #zoomFactor = 1;
  /** Whether the page goes somewhere without having asked for it itself. */
  #isLed = false;
  /** The address that a new window was last wanted for. It may come to nothing: the frame may have no right to. */
  #wanted = { url: "", windowName: "" };
  /** Where the page's scripts run; changes with each document. */
  #context: number | undefined;

  constructor(
    readonly window: BrowserWindow,
    preferences: WebPreferences,
  ) {
    super(preferences.partition);
    this.#opened = this.#open(preferences.preload);
    // Whoever drives the page is told; a window that was closed meanwhile concerns nobody.
    this.#opened.catch(() => {});
  }

  /** The page's commands, once there is a page. */
  devTools(): Promise<DevTools> {
    return this.#opened;
  }

  /** For what nobody waits for: the page may close meanwhile. */
  #command(...command: Parameters<DevTools["send"]>): void {
    this.#opened.then((devTools) => devTools.send(...command)).catch(() => {});
  }

  async #open(preload: string | undefined): Promise<DevTools> {
    const { chromium } = app;
    this.targetId = await chromium.openPage();
    const devTools = await chromium.attach(this.targetId);
    if (this.isDestroyed()) throw new Error("The window was closed before it had opened");
    await Promise.all([
      devTools.send("Page.enable"),
      devTools.send("Runtime.enable"),
      devTools.send("Runtime.addBinding", { name: toHost }),
      devTools.send("Page.addScriptToEvaluateOnNewDocument", { source: pageScript(preload) }),
      devTools.send("Fetch.enable", { patterns: [{ urlPattern: "*", resourceType: "Document" }] }),
      this.window.place(devTools),
    ]);
    this.#listen(devTools);
    return devTools;
  }

  #listen(devTools: DevTools): void {
    this.#listenToFrame(devTools);
    devTools.on("Runtime.bindingCalled", ({ payload, executionContextId }) => {
      this.#context = executionContextId;
      const [kind, ...values] = unpack(payload) as [string, ...never[]];
      this.#told(kind, values);
    });
    devTools.on("Page.frameStartedNavigating", ({ frameId, navigationType }) => {
      if (frameId === this.targetId && /^(reload|historyDifferent)/.test(navigationType)) this.#isLed = true;
    });
    devTools.on("Fetch.requestPaused", ({ requestId, request, frameId, ...response }) => {
      const { responseStatusCode, responseHeaders, responseErrorReason } = response;
      if (responseStatusCode) this.#passOn(requestId, request.url, responseStatusCode, responseHeaders ?? []);
      else if (responseErrorReason) this.#command("Fetch.continueRequest", { requestId });
      else if (frameId === this.targetId && !this.#leaves(request.url))
        this.#command("Fetch.failRequest", { requestId, errorReason: "Aborted" });
      else
        this.#command("Fetch.continueRequest", {
          requestId,
          interceptResponse: request.url.startsWith("http"),
        });
    });
    devTools.on("Page.frameNavigated", ({ frame }) => {
      if (frame.parentId) return;
      this.url = frame.url + (frame.urlFragment ?? "");
      this.mainFrame.url = this.url;
      this.emit("did-navigate", preventable(), this.url, 200, "OK");
    });
    devTools.on("Page.navigatedWithinDocument", ({ frameId, url }) => {
      if (frameId !== this.targetId) return;
      this.url = url;
      this.emit("did-navigate-in-page", preventable(), url, true);
    });
    devTools.on("Page.domContentEventFired", () => {
      if (!this.url) return;
      this.window.contentView.draw();
      this.emit("dom-ready", preventable());
    });
    devTools.on("Page.loadEventFired", () => {
      if (!this.url) return;
      this.window.pageLoaded();
      this.emit("did-finish-load", preventable());
    });
  }

  /** A frame with another origin, or with a sandbox, is a page of its own to Chromium. */
  #listenToFrame(devTools: DevTools): void {
    devTools.on("Page.windowOpen", ({ url, windowName }) => {
      this.#wanted = { url, windowName };
    });
    devTools.on("Target.attachedToTarget", async ({ sessionId }) => {
      const frame = app.chromium.session(sessionId);
      this.#listenToFrame(frame);
      await Promise.all([frame.send("Page.enable"), frame.send("Runtime.runIfWaitingForDebugger")]).catch(
        () => {},
      );
    });
    devTools
      .send("Target.setAutoAttach", { autoAttach: true, waitForDebuggerOnStart: true, flatten: true })
      .catch(() => {});
  }

  /** The window that the page wanted was allowed, and is closed again: what becomes of the link, the host decides. */
  openedWindow(): void {
    this.opens(this.#wanted.url, this.#wanted.windowName);
  }

  /** Whether the page may go where it is about to go. */
  #leaves(url: string): boolean {
    const isAllowed = this.#isLed || this.canNavigate(url);
    this.#isLed = false;
    if (isAllowed) this.session.applyPermissions(this, url);
    return isAllowed;
  }

  /** A page from the network, with the headers that the host wants for it. */
  async #passOn(requestId: string, url: string, status: number, headers: Header[]): Promise<void> {
    const changed = await this.session.changeHeaders(url, status, headers);
    const isRedirect = status >= 300 && status < 400;
    if (!changed || isRedirect) return this.#command("Fetch.continueResponse", { requestId });
    // Chromium has read the headers of this response already: only a new one makes it heed others.
    const devTools = await this.#opened;
    const { body, base64Encoded } = await devTools.send("Fetch.getResponseBody", { requestId });
    this.#command("Fetch.fulfillRequest", {
      requestId,
      responseCode: status,
      responseHeaders: changed,
      body: base64Encoded ? body : Buffer.from(body).toString("base64"),
    });
  }

  #told(kind: string, values: never[]): void {
    switch (kind) {
      case "invoke":
        this.#invoked(...(values as unknown as [number, string, ...unknown[]]));
        break;
      case "send":
        ipcMain.emit(values[0], this.#event(), ...values.slice(1));
        break;
      case "new page":
        if (this.#zoomFactor !== 1) this.#zoom(1);
        break;
      case "zoom":
        this.#zoom(values[0]);
        break;
      case "focus":
        this.window.userFocused(values[0]);
        break;
      case "preload error":
        this.emit("preload-error", preventable(), "", new Error(values[0]));
        break;
    }
  }

  #event(): IpcMainInvokeEvent {
    return preventable({
      sender: this,
      senderFrame: this.mainFrame,
      frameId: 1,
      processId: this.id,
    }) as never;
  }

  async #invoked(id: number, channel: string, ...values: unknown[]): Promise<void> {
    const context = this.#context;
    try {
      const answer = pack(await ipcMain.invoke(this.#event(), channel, values));
      if (answer.length < LONG) this.#callPage(context, "answer", id, answer);
      else
        this.#callPage(context, "longAnswer", id, (await compress(answer, { level: 1 })).toString("base64"));
    } catch (error) {
      this.#callPage(context, "refuse", id, `Error invoking remote method '${channel}': ${error}`);
    }
  }

  /** A page that has gone meanwhile hears nothing, as with Electron. */
  #callPage(contextId: number | undefined, member: string, ...values: unknown[]): void {
    this.#command("Runtime.evaluate", {
      expression: `${toPage}.${member}(${values.map((value) => JSON.stringify(value)).join()})`,
      contextId,
      // What the page does on hearing it stays under the page's own policy.
      allowUnsafeEvalBlockedByCSP: false,
    });
  }

  send(channel: string, ...values: unknown[]) {
    this.#callPage(this.#context, "event", channel, pack(values));
  }

  drawViews(views: DrawnView[]) {
    this.#callPage(this.#context, "drawViews", views, this.#zoomFactor);
  }

  async loadURL(url: string) {
    const devTools = await this.#opened;
    const loaded = new Promise((resolve) => this.once("did-finish-load", resolve));
    this.#isLed = true;
    const { errorText, loaderId } = await devTools.send("Page.navigate", { url });
    this.#isLed = false;
    // Only another place in the same document.
    if (!errorText && !loaderId) return;
    if (errorText) {
      this.emit("did-fail-load", preventable(), -2, errorText, url, true);
      throw new Error(`${errorText} loading '${url}'`);
    }
    await loaded;
  }
  loadFile(file: string) {
    return this.loadURL(pathToFileURL(file).href);
  }
  reload() {
    this.#command("Page.reload");
  }
  bringToFront() {
    this.#command("Page.bringToFront");
  }
  /** Lets the page tell the host its last words. Whether it goes: it may refuse, unless the host insists. */
  async leave(): Promise<boolean> {
    const devTools = await this.#opened.catch(() => undefined);
    const expression = `dispatchEvent(new Event("beforeunload", { cancelable: true }))`;
    // A page that has crashed has none.
    const answer = await devTools?.send("Runtime.evaluate", { expression }).catch(() => undefined);
    if (answer?.result.value !== false) return true;
    const event = preventable();
    this.emit("will-prevent-unload", event);
    return event.defaultPrevented;
  }
  override end() {
    this.#opened
      .then((devTools) => devTools.removeAllListeners())
      // It was still opening.
      .catch(() => {})
      .then(() => app.chromium.devTools.send("Target.closeTarget", { targetId: this.targetId }))
      // It closed by itself.
      .catch(() => {});
    super.end();
  }
  close() {
    this.window.close();
  }

  getZoomFactor() {
    return this.#zoomFactor;
  }

  /**
   * A zoomed page has fewer pixels of its own in the same window. For a user they are drawn larger;
   * whoever drives the page from outside clicks by the page's own pixels.
   */
  #zoom(factor: number): void {
    this.#zoomFactor = factor;
    this.window.contentView.draw();
    if (factor === 1) {
      this.#command("Emulation.clearDeviceMetricsOverride");
      return;
    }
    const { width, height } = this.window.getBounds();
    this.#command("Emulation.setDeviceMetricsOverride", {
      width: Math.round(width / factor),
      height: Math.round(height / factor),
      deviceScaleFactor: factor,
      scale: app.commandLine.hasSwitch("remote-debugging-port") ? 1 : factor,
      mobile: false,
      // On a display the page would be cut off at the smaller size.
      dontSetVisibleSize: hasDisplay,
    });
  }

  /** Fits the page to a window of another size. */
  resized() {
    if (this.#zoomFactor !== 1) this.#zoom(this.#zoomFactor);
  }
}
