import { readFileSync } from "node:fs";
import { isAbsolute } from "node:path";
import { deserialize, serialize } from "./serialize";

/** The name of the page's global function that sends a message to the main process. */
export const SEND_TO_MAIN = "__electronToHost";
/** The name of the page's global object with the functions that the main process calls. */
export const PAGE_FUNCTIONS = "__electronToPage";

/** The page's global objects that `preparePage` uses. The main process is compiled without the browser's types. */
interface PageGlobals {
  top: unknown;
  document: { createElement(name: string): Element; documentElement: Element };
  console: { error(...values: unknown[]): void; info(text: string): void };
  addEventListener(type: string, listener: () => void): void;
  print(): void;
  [SEND_TO_MAIN]?: (message: string) => void;
}

interface Element {
  style: Record<string, string>;
  textContent: string;
  append(child: Element): void;
  remove(): void;
}

/** A view over the page, drawn as a box with a text. Its position and size are in pixels of the window. */
export interface DrawnView {
  x: number;
  y: number;
  width: number;
  height: number;
  text: string;
}

type Listener = (event: object, ...values: unknown[]) => void;

/**
 * Runs the preload script in each new page, before the page's own scripts, and provides Electron's modules for it. The
 * page gets this function as source text, so it can't use anything that is defined outside it.
 */
function preparePage(
  page: PageGlobals,
  serializer: { serialize: typeof serialize; deserialize: typeof deserialize },
  settings: { sendToMain: typeof SEND_TO_MAIN; pageFunctions: string; platform: string },
  preloadScript: (
    require: (name: string) => unknown,
    process: object,
    module: object,
    exports: object,
  ) => void,
): void {
  if (page.top !== page) return;
  const sendToMain = page[settings.sendToMain]!;
  delete page[settings.sendToMain];
  const sendMessage = (kind: string, ...values: unknown[]) =>
    sendToMain(serializer.serialize([kind, ...values]));

  const pendingInvokes = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const listeners = new Map<string, Set<Listener>>();
  let lastInvokeId = 0;
  let viewBoxes: Element[] = [];
  const pageFunctions = {
    resolveInvoke(id: number, text: string) {
      pendingInvokes.get(id)?.resolve(serializer.deserialize(text));
      pendingInvokes.delete(id);
    },
    async resolveCompressedInvoke(id: number, compressed: string) {
      const bytes = (
        Uint8Array as unknown as { fromBase64(text: string): Uint8Array<ArrayBuffer> }
      ).fromBase64(compressed);
      const text = new Blob([bytes]).stream().pipeThrough(new DecompressionStream("deflate-raw"));
      pageFunctions.resolveInvoke(id, await new Response(text).text());
    },
    rejectInvoke(id: number, message: string) {
      pendingInvokes.get(id)?.reject(new Error(message));
      pendingInvokes.delete(id);
    },
    emitEvent(channel: string, text: string) {
      for (const listener of [...(listeners.get(channel) ?? [])]) {
        listener({ sender: ipcRenderer }, ...(serializer.deserialize(text) as unknown[]));
      }
    },
    drawViews(views: DrawnView[], zoomFactor: number) {
      for (const box of viewBoxes) box.remove();
      viewBoxes = views.map(({ x, y, width, height, text }) => {
        const box = page.document.createElement("div");
        const [left, top, boxWidth, boxHeight] = [x, y, width, height].map(
          (length) => `${length / zoomFactor}px`,
        );
        Object.assign(box.style, {
          position: "fixed",
          zIndex: "2147483647",
          left,
          top,
          width: boxWidth,
          height: boxHeight,
          boxSizing: "border-box",
          padding: "12px",
          border: "2px dashed #888",
          color: "#222",
          background: "repeating-linear-gradient(45deg, #eee 0 12px, #fff 12px 24px)",
        });
        box.textContent = text;
        page.document.documentElement.append(box);
        return box;
      });
    },
  };
  Object.defineProperty(page, settings.pageFunctions, { value: pageFunctions });

  const ipcRenderer = {
    invoke: (channel: string, ...values: unknown[]) =>
      new Promise((resolve, reject) => {
        const id = ++lastInvokeId;
        sendMessage("invoke", id, channel, ...values);
        pendingInvokes.set(id, { resolve, reject });
      }),
    send: (channel: string, ...values: unknown[]) => sendMessage("send", channel, ...values),
    on(channel: string, listener: Listener) {
      const channelListeners = listeners.get(channel) ?? new Set();
      listeners.set(channel, channelListeners.add(listener));
      return ipcRenderer;
    },
    once(channel: string, listener: Listener) {
      const listenerOnce: Listener = (...values) => {
        ipcRenderer.removeListener(channel, listenerOnce);
        listener(...values);
      };
      return ipcRenderer.on(channel, listenerOnce);
    },
    removeListener(channel: string, listener: Listener) {
      listeners.get(channel)?.delete(listener);
      return ipcRenderer;
    },
    removeAllListeners(channel: string) {
      listeners.delete(channel);
      return ipcRenderer;
    },
  };

  /**
   * As in Electron, the preload script and the page only exchange copies of values. Functions are called through a
   * wrapper, and errors only keep their message.
   */
  const copyBetweenWorlds = (value: unknown): unknown => {
    if (typeof value === "function") {
      return (...values: unknown[]) => {
        try {
          return copyBetweenWorlds(value(...values.map(copyBetweenWorlds)));
        } catch (error) {
          throw copyBetweenWorlds(error);
        }
      };
    }
    if (typeof value !== "object" || value === null) return value;
    if (value instanceof Promise) {
      return value.then(copyBetweenWorlds, (error) => {
        throw copyBetweenWorlds(error);
      });
    }
    if (value instanceof Error) return new Error(value.message);
    if (Array.isArray(value)) return value.map(copyBetweenWorlds);
    if (Object.prototype.toString.call(value) !== "[object Object]") return structuredClone(value);
    const copy: Record<string, unknown> = {};
    for (const key of Object.keys(value))
      copy[key] = copyBetweenWorlds((value as Record<string, unknown>)[key]);
    return copy;
  };
  const deepFreeze = (value: unknown): unknown => {
    if (typeof value !== "object" || value === null || ArrayBuffer.isView(value)) return value;
    for (const member of Object.values(value)) deepFreeze(member);
    return Object.freeze(value);
  };
  const contextBridge = {
    exposeInMainWorld(name: string, api: unknown) {
      if (name in page)
        throw new Error("Cannot bind an API on top of an existing property on the window object");
      Object.defineProperty(page, name, { value: deepFreeze(copyBetweenWorlds(api)), enumerable: true });
    },
  };

  let zoomLevel = 0;
  const webFrame = {
    getZoomLevel: () => zoomLevel,
    getZoomFactor: () => 1.2 ** zoomLevel,
    setZoomLevel(level: number) {
      zoomLevel = Math.min(8.8, Math.max(-7.6, level));
      sendMessage("zoom", 1.2 ** zoomLevel);
    },
    setZoomFactor: (factor: number) => webFrame.setZoomLevel(Math.log(factor) / Math.log(1.2)),
  };

  // Chromium's print dialog would block the page.
  page.print = () => page.console.info("The stand-in for Electron doesn't support printing.");
  page.addEventListener("focus", () => sendMessage("focus", true));
  page.addEventListener("blur", () => sendMessage("focus", false));
  sendMessage("new page");

  const electron = { ipcRenderer, contextBridge, webFrame };
  const require = (name: string) => {
    if (name === "electron") return electron;
    throw new Error(`module not found: ${name}`);
  };
  const process = {
    platform: settings.platform,
    contextIsolated: true,
    sandboxed: true,
    type: "renderer",
    env: {},
  };
  const module = { exports: {} };
  try {
    preloadScript(require, process, module, module.exports);
  } catch (error) {
    page.console.error("Unable to load preload script", error);
    sendMessage("preload error", String(error));
  }
}

/** Creates the source text that runs in each new page: a call of `preparePage` with the preload script. */
export function createPageScript(preloadPath: string | undefined): string {
  const settings = JSON.stringify({
    sendToMain: SEND_TO_MAIN,
    pageFunctions: PAGE_FUNCTIONS,
    platform: process.platform,
  });
  const isAbsolutePath = preloadPath !== undefined && isAbsolute(preloadPath);
  if (preloadPath && !isAbsolutePath) console.error("preload script must have absolute path.");
  const preloadScript = isAbsolutePath ? readFileSync(preloadPath, "utf8") : "";
  return `(${preparePage})(globalThis, { serialize: ${serialize}, deserialize: ${deserialize} }, ${settings}, (require, process, module, exports) => {
${preloadScript}
});`;
}
