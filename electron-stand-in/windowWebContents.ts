import { pathToFileURL } from "node:url";
import { promisify } from "node:util";
import { deflateRaw } from "node:zlib";
import type { IpcMainInvokeEvent, WebPreferences } from "electron";
import { app } from "./app";
import type { DevTools } from "./chromium";
import { createEvent } from "./emitter";
import { ipcMain } from "./ipcMain";
import { hasDisplay } from "./machine.mjs";
import { createPageScript, type DrawnView, PAGE_FUNCTIONS, SEND_TO_MAIN } from "./pageScript";
import { deserialize, serialize } from "./serialize";
import type { Header } from "./session";
import { WebContents } from "./webContents";
import type { BrowserWindow } from "./window";

const compress = promisify(deflateRaw);
/** Number of characters from which an answer reaches the page faster if it is compressed. */
const COMPRESSION_THRESHOLD = 50_000;

/** The web contents of a window: a page in Chromium, with the preload script. */
export class WindowWebContents extends WebContents {
  readonly mainFrame = { parent: null, url: "" };
  readonly #devTools: Promise<DevTools>;
  #zoomFactor = 1;
  /** Set by `loadURL`, reloading, and going back or forward. As in Electron, these don't emit "will-navigate". */
  #skipsWillNavigate = false;
  /** The last URL that a frame tried to open in a new window. Chromium may block the window. */
  #lastWindowRequest = { url: "", windowName: "" };
  /** Chromium's id for the context in which the page's scripts run. Each document has a new one. */
  #contextId: number | undefined;

  constructor(
    readonly window: BrowserWindow,
    preferences: WebPreferences,
  ) {
    super(preferences.partition);
    this.#devTools = this.#openPage(preferences.preload);
    // If the window is closed before its page has opened, only code that waits for the page gets the error.
    this.#devTools.catch(() => {});
  }

  /** Waits until the page has opened. */
  getDevTools(): Promise<DevTools> {
    return this.#devTools;
  }

  /** Sends a command without waiting for its result. Errors are ignored, because the page may have closed. */
  #sendCommand(...command: Parameters<DevTools["send"]>): void {
    this.#devTools.then((devTools) => devTools.send(...command)).catch(() => {});
  }

  async #openPage(preload: string | undefined): Promise<DevTools> {
    const { chromium } = app;
    this.targetId = await chromium.openPage();
    const devTools = await chromium.attach(this.targetId);
    if (this.isDestroyed()) throw new Error("The window was closed before it had opened");
    await Promise.all([
      devTools.send("Page.enable"),
      devTools.send("Runtime.enable"),
      devTools.send("Runtime.addBinding", { name: SEND_TO_MAIN }),
      devTools.send("Page.addScriptToEvaluateOnNewDocument", { source: createPageScript(preload) }),
      devTools.send("Fetch.enable", { patterns: [{ urlPattern: "*", resourceType: "Document" }] }),
      this.window.applyBounds(devTools),
    ]);
    this.#addListeners(devTools);
    return devTools;
  }

  #addListeners(devTools: DevTools): void {
    this.#watchForNewWindows(devTools);
    devTools.on("Runtime.bindingCalled", ({ payload, executionContextId }) => {
      this.#contextId = executionContextId;
      const [kind, ...values] = deserialize(payload) as [string, ...never[]];
      this.#handlePageMessage(kind, values);
    });
    devTools.on("Page.frameStartedNavigating", ({ frameId, navigationType }) => {
      if (frameId === this.targetId && /^(reload|historyDifferent)/.test(navigationType))
        this.#skipsWillNavigate = true;
    });
    devTools.on("Fetch.requestPaused", ({ requestId, request, frameId, ...response }) => {
      const { responseStatusCode, responseHeaders, responseErrorReason } = response;
      if (responseStatusCode)
        this.#continueResponse(requestId, request.url, responseStatusCode, responseHeaders ?? []);
      else if (responseErrorReason) this.#sendCommand("Fetch.continueRequest", { requestId });
      else if (frameId === this.targetId && !this.#authorizeNavigation(request.url))
        this.#sendCommand("Fetch.failRequest", { requestId, errorReason: "Aborted" });
      else
        this.#sendCommand("Fetch.continueRequest", {
          requestId,
          interceptResponse: request.url.startsWith("http"),
        });
    });
    devTools.on("Page.frameNavigated", ({ frame }) => {
      if (frame.parentId) return;
      this.url = frame.url + (frame.urlFragment ?? "");
      this.mainFrame.url = this.url;
      this.emit("did-navigate", createEvent(), this.url, 200, "OK");
    });
    devTools.on("Page.navigatedWithinDocument", ({ frameId, url }) => {
      if (frameId !== this.targetId) return;
      this.url = url;
      this.emit("did-navigate-in-page", createEvent(), url, true);
    });
    devTools.on("Page.domContentEventFired", () => {
      if (!this.url) return;
      this.window.contentView.drawViews();
      this.emit("dom-ready", createEvent());
    });
    devTools.on("Page.loadEventFired", () => {
      if (!this.url) return;
      this.window.handleLoadedPage();
      this.emit("did-finish-load", createEvent());
    });
  }

  /** Also watches frames with another origin or a sandbox, which have their own connection. */
  #watchForNewWindows(devTools: DevTools): void {
    devTools.on("Page.windowOpen", ({ url, windowName }) => {
      this.#lastWindowRequest = { url, windowName };
    });
    devTools.on("Target.attachedToTarget", async ({ sessionId }) => {
      const frame = app.chromium.getSession(sessionId);
      this.#watchForNewWindows(frame);
      await Promise.all([frame.send("Page.enable"), frame.send("Runtime.runIfWaitingForDebugger")]).catch(
        () => {},
      );
    });
    devTools
      .send("Target.setAutoAttach", { autoAttach: true, waitForDebuggerOnStart: true, flatten: true })
      .catch(() => {});
  }

  /** Called when Chromium has opened a new window. It is closed again, and the main process decides about its URL. */
  handleNewWindow(): void {
    this.handleWindowRequest(this.#lastWindowRequest.url, this.#lastWindowRequest.windowName);
  }

  /** Returns whether the page can open the URL. If so, sets the page's permissions for it. */
  #authorizeNavigation(url: string): boolean {
    const isAllowed = this.#skipsWillNavigate || this.canNavigate(url);
    this.#skipsWillNavigate = false;
    if (isAllowed) this.session.applyPermissions(this, url);
    return isAllowed;
  }

  /** Passes a response from the network to the page, with the headers that the main process has changed. */
  async #continueResponse(requestId: string, url: string, status: number, headers: Header[]): Promise<void> {
    const changedHeaders = await this.session.changeHeaders(url, status, headers);
    const isRedirect = status >= 300 && status < 400;
    if (!changedHeaders || isRedirect) return this.#sendCommand("Fetch.continueResponse", { requestId });
    // Chromium has already applied the headers of this response. Only a new response can have others.
    const devTools = await this.#devTools;
    const { body, base64Encoded } = await devTools.send("Fetch.getResponseBody", { requestId });
    this.#sendCommand("Fetch.fulfillRequest", {
      requestId,
      responseCode: status,
      responseHeaders: changedHeaders,
      body: base64Encoded ? body : Buffer.from(body).toString("base64"),
    });
  }

  #handlePageMessage(kind: string, values: never[]): void {
    switch (kind) {
      case "invoke":
        this.#handleInvoke(...(values as unknown as [number, string, ...unknown[]]));
        break;
      case "send":
        ipcMain.emit(values[0], this.#createIpcEvent(), ...values.slice(1));
        break;
      case "new page":
        if (this.#zoomFactor !== 1) this.#applyZoom(1);
        break;
      case "zoom":
        this.#applyZoom(values[0]);
        break;
      case "focus":
        this.window.handleUserFocus(values[0]);
        break;
      case "preload error":
        this.emit("preload-error", createEvent(), "", new Error(values[0]));
        break;
    }
  }

  #createIpcEvent(): IpcMainInvokeEvent {
    return createEvent({
      sender: this,
      senderFrame: this.mainFrame,
      frameId: 1,
      processId: this.id,
    }) as never;
  }

  async #handleInvoke(id: number, channel: string, ...values: unknown[]): Promise<void> {
    const contextId = this.#contextId;
    try {
      const answer = serialize(await ipcMain.invoke(this.#createIpcEvent(), channel, values));
      if (answer.length < COMPRESSION_THRESHOLD) this.#callPage(contextId, "resolveInvoke", id, answer);
      else
        this.#callPage(
          contextId,
          "resolveCompressedInvoke",
          id,
          (await compress(answer, { level: 1 })).toString("base64"),
        );
    } catch (error) {
      this.#callPage(contextId, "rejectInvoke", id, `Error invoking remote method '${channel}': ${error}`);
    }
  }

  /** Calls one of the `PAGE_FUNCTIONS`. As in Electron, nothing happens if another document has been loaded since. */
  #callPage(contextId: number | undefined, functionName: string, ...values: unknown[]): void {
    this.#sendCommand("Runtime.evaluate", {
      expression: `${PAGE_FUNCTIONS}.${functionName}(${values.map((value) => JSON.stringify(value)).join()})`,
      contextId,
      // The page's content security policy also applies to the listeners that this call runs.
      allowUnsafeEvalBlockedByCSP: false,
    });
  }

  send(channel: string, ...values: unknown[]) {
    this.#callPage(this.#contextId, "emitEvent", channel, serialize(values));
  }

  drawViews(views: DrawnView[]) {
    this.#callPage(this.#contextId, "drawViews", views, this.#zoomFactor);
  }

  async loadURL(url: string) {
    const devTools = await this.#devTools;
    const loaded = new Promise((resolve) => this.once("did-finish-load", resolve));
    this.#skipsWillNavigate = true;
    const { errorText, loaderId } = await devTools.send("Page.navigate", { url });
    this.#skipsWillNavigate = false;
    // Only the part after "#" has changed, so no document is loaded.
    if (!errorText && !loaderId) return;
    if (errorText) {
      this.emit("did-fail-load", createEvent(), -2, errorText, url, true);
      throw new Error(`${errorText} loading '${url}'`);
    }
    await loaded;
  }
  loadFile(file: string) {
    return this.loadURL(pathToFileURL(file).href);
  }
  reload() {
    this.#sendCommand("Page.reload");
  }
  bringToFront() {
    this.#sendCommand("Page.bringToFront");
  }
  /** Lets the page save its data or refuse to close. Returns whether the window can close. */
  async dispatchBeforeUnload(): Promise<boolean> {
    const devTools = await this.#devTools.catch(() => undefined);
    const expression = `dispatchEvent(new Event("beforeunload", { cancelable: true }))`;
    // A crashed page doesn't answer.
    const answer = await devTools?.send("Runtime.evaluate", { expression }).catch(() => undefined);
    if (answer?.result.value !== false) return true;
    const event = createEvent();
    // If the main process prevents this event, the window closes although the page refuses.
    this.emit("will-prevent-unload", event);
    return event.defaultPrevented;
  }
  override destroy() {
    this.#devTools
      .then((devTools) => devTools.removeAllListeners())
      // The page hasn't opened.
      .catch(() => {})
      .then(() => app.chromium.devTools.send("Target.closeTarget", { targetId: this.targetId }))
      // The page has already closed.
      .catch(() => {});
    super.destroy();
  }
  close() {
    this.window.close();
  }

  getZoomFactor() {
    return this.#zoomFactor;
  }

  /**
   * Zooming in gives the page a smaller viewport, which is enlarged to the window's size. With a debugging port, it isn't
   * enlarged, because programs such as Playwright click at positions in the viewport.
   */
  #applyZoom(factor: number): void {
    this.#zoomFactor = factor;
    this.window.contentView.drawViews();
    if (factor === 1) {
      this.#sendCommand("Emulation.clearDeviceMetricsOverride");
      return;
    }
    const { width, height } = this.window.getBounds();
    this.#sendCommand("Emulation.setDeviceMetricsOverride", {
      width: Math.round(width / factor),
      height: Math.round(height / factor),
      deviceScaleFactor: factor,
      scale: app.commandLine.hasSwitch("remote-debugging-port") ? 1 : factor,
      mobile: false,
      // Otherwise, a visible window would cut off the enlarged page at this `width` and `height`.
      dontSetVisibleSize: hasDisplay,
    });
  }

  /** Called when the window's size has changed. */
  fitToWindow() {
    if (this.#zoomFactor !== 1) this.#applyZoom(this.#zoomFactor);
  }
}
