import { readFileSync } from "node:fs";
import { isAbsolute } from "node:path";
import { pack, unpack } from "./wire";

/** How the page calls this process, and how this process calls the page. */
export const toHost = "__electronToHost";
export const toPage = "__electronToPage";

/** The little of a page's globals that the script below needs. */
interface PageGlobals {
  top: unknown;
  document: { createElement(name: string): Element; documentElement: Element };
  console: { error(...values: unknown[]): void; info(text: string): void };
  addEventListener(type: string, listener: () => void): void;
  print(): void;
  [toHost]?: (message: string) => void;
}

interface Element {
  style: Record<string, string>;
  textContent: string;
  append(child: Element): void;
  remove(): void;
}

/** A view over the page: its place in the window's pixels and what it would show. */
export interface DrawnView {
  x: number;
  y: number;
  width: number;
  height: number;
  text: string;
}

type Listener = (event: object, ...values: unknown[]) => void;

/**
 * Runs in each new page before its own scripts and gives the bridge script what it may use.
 * It arrives there as its own source: nothing outside it may be used.
 */
function preparePage(
  page: PageGlobals,
  wire: { pack: typeof pack; unpack: typeof unpack },
  names: { toHost: typeof toHost; toPage: string; platform: string },
  bridge: (require: (name: string) => unknown, process: object, module: object, exports: object) => void,
): void {
  if (page.top !== page) return;
  const call = page[names.toHost]!;
  delete page[names.toHost];
  const tell = (kind: string, ...values: unknown[]) => call(wire.pack([kind, ...values]));

  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const listeners = new Map<string, Set<Listener>>();
  let lastId = 0;
  let boxes: Element[] = [];
  const fromHost = {
    answer(id: number, text: string) {
      waiting.get(id)?.resolve(wire.unpack(text));
      waiting.delete(id);
    },
    async longAnswer(id: number, compressed: string) {
      const bytes = (
        Uint8Array as unknown as { fromBase64(text: string): Uint8Array<ArrayBuffer> }
      ).fromBase64(compressed);
      const text = new Blob([bytes]).stream().pipeThrough(new DecompressionStream("deflate-raw"));
      fromHost.answer(id, await new Response(text).text());
    },
    refuse(id: number, message: string) {
      waiting.get(id)?.reject(new Error(message));
      waiting.delete(id);
    },
    event(channel: string, text: string) {
      for (const listener of [...(listeners.get(channel) ?? [])]) {
        listener({ sender: ipcRenderer }, ...(wire.unpack(text) as unknown[]));
      }
    },
    drawViews(views: DrawnView[], zoomFactor: number) {
      for (const box of boxes) box.remove();
      boxes = views.map(({ x, y, width, height, text }) => {
        const box = page.document.createElement("div");
        const [left, top, wide, high] = [x, y, width, height].map((length) => `${length / zoomFactor}px`);
        Object.assign(box.style, {
          position: "fixed",
          zIndex: "2147483647",
          left,
          top,
          width: wide,
          height: high,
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
  Object.defineProperty(page, names.toPage, { value: fromHost });

  const ipcRenderer = {
    invoke: (channel: string, ...values: unknown[]) =>
      new Promise((resolve, reject) => {
        const id = ++lastId;
        tell("invoke", id, channel, ...values);
        waiting.set(id, { resolve, reject });
      }),
    send: (channel: string, ...values: unknown[]) => tell("send", channel, ...values),
    on(channel: string, listener: Listener) {
      const known = listeners.get(channel) ?? new Set();
      listeners.set(channel, known.add(listener));
      return ipcRenderer;
    },
    once(channel: string, listener: Listener) {
      const first: Listener = (...values) => {
        ipcRenderer.removeListener(channel, first);
        listener(...values);
      };
      return ipcRenderer.on(channel, first);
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

  /** What passes between bridge script and page is copied; functions become proxies, errors keep their message. */
  const across = (value: unknown): unknown => {
    if (typeof value === "function") {
      return (...values: unknown[]) => {
        try {
          return across(value(...values.map(across)));
        } catch (error) {
          throw across(error);
        }
      };
    }
    if (typeof value !== "object" || value === null) return value;
    if (value instanceof Promise) {
      return value.then(across, (error) => {
        throw across(error);
      });
    }
    if (value instanceof Error) return new Error(value.message);
    if (Array.isArray(value)) return value.map(across);
    if (Object.prototype.toString.call(value) !== "[object Object]") return structuredClone(value);
    const copy: Record<string, unknown> = {};
    for (const key of Object.keys(value)) copy[key] = across((value as Record<string, unknown>)[key]);
    return copy;
  };
  const freeze = (value: unknown): unknown => {
    if (typeof value !== "object" || value === null || ArrayBuffer.isView(value)) return value;
    for (const member of Object.values(value)) freeze(member);
    return Object.freeze(value);
  };
  const contextBridge = {
    exposeInMainWorld(name: string, api: unknown) {
      if (name in page)
        throw new Error("Cannot bind an API on top of an existing property on the window object");
      Object.defineProperty(page, name, { value: freeze(across(api)), enumerable: true });
    },
  };

  let zoomLevel = 0;
  const webFrame = {
    getZoomLevel: () => zoomLevel,
    getZoomFactor: () => 1.2 ** zoomLevel,
    setZoomLevel(level: number) {
      zoomLevel = Math.min(8.8, Math.max(-7.6, level));
      tell("zoom", 1.2 ** zoomLevel);
    },
    setZoomFactor: (factor: number) => webFrame.setZoomLevel(Math.log(factor) / Math.log(1.2)),
  };

  // Chromium's own print dialog would hold up the whole page.
  page.print = () => page.console.info("Printing needs Electron itself.");
  page.addEventListener("focus", () => tell("focus", true));
  page.addEventListener("blur", () => tell("focus", false));
  tell("new page");

  const electron = { ipcRenderer, contextBridge, webFrame };
  const require = (name: string) => {
    if (name === "electron") return electron;
    throw new Error(`module not found: ${name}`);
  };
  const process = {
    platform: names.platform,
    contextIsolated: true,
    sandboxed: true,
    type: "renderer",
    env: {},
  };
  const module = { exports: {} };
  try {
    bridge(require, process, module, module.exports);
  } catch (error) {
    page.console.error("Unable to load preload script", error);
    tell("preload error", String(error));
  }
}

/** The script for each new page: the above, around the bridge script. */
export function pageScript(preload: string | undefined): string {
  const names = JSON.stringify({ toHost, toPage, platform: process.platform });
  const isLoaded = preload !== undefined && isAbsolute(preload);
  if (preload && !isLoaded) console.error("preload script must have absolute path.");
  const bridge = isLoaded ? readFileSync(preload, "utf8") : "";
  return `(${preparePage})(globalThis, { pack: ${pack}, unpack: ${unpack} }, ${names}, (require, process, module, exports) => {
${bridge}
});`;
}
