import { contextBridge, ipcRenderer, webFrame } from "electron";
import type { Api, Invoke, Subscribe } from "./api";
import type { EventChannel, RequestChannel } from "./channels";

if (!process.contextIsolated) throw new Error("The bridge needs a page with context isolation.");

/** Electron puts this before the message of an error that the main process has thrown. */
const INVOKE_ERROR_PREFIX = /^Error invoking remote method '[^']*': (\w*Error: )?/;

const invoke =
  <C extends RequestChannel>(channel: C): Invoke<C> =>
  (...args) =>
    ipcRenderer.invoke(channel, ...args).catch((error: Error) => {
      throw new Error(error.message.replace(INVOKE_ERROR_PREFIX, ""));
    });

const subscribe =
  <C extends EventChannel>(channel: C): Subscribe<C> =>
  (callback) => {
    const listener = (_event: unknown, message: Parameters<typeof callback>[0]) => callback(message);
    ipcRenderer.on(channel, listener);
    return () => {
      ipcRenderer.removeListener(channel, listener);
    };
  };

const MIN_ZOOM_LEVEL = -4;
const MAX_ZOOM_LEVEL = 6;
const ZOOM_KEY = "kavlo.zoom";

function setZoomLevel(level: number): void {
  webFrame.setZoomLevel(level);
  localStorage.setItem(ZOOM_KEY, String(level));
}

/** Declared here because this script is compiled without the DOM's types. */
declare function addEventListener(type: "DOMContentLoaded", listener: () => void): void;
// Restores the user's zoom, which Electron resets whenever the page loads.
addEventListener("DOMContentLoaded", () => webFrame.setZoomLevel(Number(localStorage.getItem(ZOOM_KEY))));

const api: Api = {
  window: {
    minimize: invoke("window:minimize"),
    toggleMaximize: invoke("window:toggle-maximize"),
    close: invoke("window:close"),
    isMaximized: invoke("window:is-maximized"),
    onMaximizeChanged: subscribe("window:maximize-changed"),
  },
  rpc: async (op, payload, onItems, options) => {
    const request = { op, payload, isStreamed: onItems !== undefined, ...options };
    const { listId, ...answer } = await invoke("rpc:invoke")(request);
    const requestNextItems = () => (listId ? invoke("rpc:nextItems")(listId) : "");
    for (let items = await requestNextItems(); items; ) {
      if (typeof items !== "string") return items;
      // Requests the next items while the page works on the current ones.
      const nextItems = requestNextItems();
      onItems?.(items);
      items = await nextItems;
    }
    return answer;
  },
  sync: (op, payload) => invoke("sync:invoke")({ op, payload }),
  pickAndParseSpreadsheet: invoke("dialog:pickAndParseSpreadsheet"),
  pickAndWriteSpreadsheet: invoke("dialog:pickAndWriteSpreadsheet"),
  pickFile: invoke("dialog:pickFile"),
  saveFile: invoke("dialog:saveFile"),
  saveExportedFile: invoke("dialog:saveExportedFile"),
  addSheetRows: invoke("dialog:addSheetRows"),
  exportAttendanceGrid: invoke("dialog:exportAttendanceGrid"),
  getApproxLocation: invoke("geolocation:getApproxLocation"),
  onSessionChanged: subscribe("session:changed"),
  onSyncActivity: subscribe("sync:activity"),
  onChatEvent: subscribe("chat:event"),
  notifications: {
    show: invoke("notify:show"),
    onClicked: subscribe("notify:clicked"),
    setBadgeCount: invoke("notify:setBadgeCount"),
  },
  whatsapp: {
    show: invoke("whatsapp:show"),
    hide: invoke("whatsapp:hide"),
    reload: invoke("whatsapp:reload"),
    unlink: invoke("whatsapp:unlink"),
    close: invoke("whatsapp:close"),
    onUnreadChanged: subscribe("whatsapp:unread"),
  },
  onUpdateEvent: subscribe("update:event"),
  quitAndInstallUpdate: invoke("update:quitAndInstall"),
  checkForUpdatesNow: invoke("update:check"),
  getAppVersion: invoke("app:getVersion"),
  getOpenAtLogin: invoke("app:getOpenAtLogin"),
  setOpenAtLogin: invoke("app:setOpenAtLogin"),
  view: {
    zoomIn: () => setZoomLevel(Math.min(MAX_ZOOM_LEVEL, webFrame.getZoomLevel() + 1)),
    zoomOut: () => setZoomLevel(Math.max(MIN_ZOOM_LEVEL, webFrame.getZoomLevel() - 1)),
    resetZoom: () => setZoomLevel(0),
  },
  platform: process.platform,
};

contextBridge.exposeInMainWorld("api", api);
