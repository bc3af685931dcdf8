import { contextBridge, ipcRenderer, webFrame } from "electron";
import type { Api, Ask, Subscribe } from "./api";
import type { EventChannel, RequestChannel } from "./channels";

if (!process.contextIsolated) throw new Error("The bridge needs a page with context isolation.");

/** What stands before the host's own words when it fails at a request. */
const FAILED_REQUEST = /^Error invoking remote method '[^']*': (\w*Error: )?/;

const ask =
  <C extends RequestChannel>(channel: C): Ask<C> =>
  (...args) =>
    ipcRenderer.invoke(channel, ...args).catch((error: Error) => {
      throw new Error(error.message.replace(FAILED_REQUEST, ""));
    });

const on =
  <C extends EventChannel>(channel: C): Subscribe<C> =>
  (callback) => {
    const listener = (_event: unknown, message: Parameters<typeof callback>[0]) => callback(message);
    ipcRenderer.on(channel, listener);
    return () => {
      ipcRenderer.removeListener(channel, listener);
    };
  };

const LOWEST_ZOOM = -4;
const HIGHEST_ZOOM = 6;
const ZOOM_KEY = "kavlo.zoom";

function zoomTo(level: number): void {
  webFrame.setZoomLevel(level);
  localStorage.setItem(ZOOM_KEY, String(level));
}

/** The one thing that this script needs of the page's own globals. */
declare function addEventListener(type: "DOMContentLoaded", listener: () => void): void;
// Each page starts unzoomed, also after a reload. Whoever wants large letters wants them at the next start too.
addEventListener("DOMContentLoaded", () => webFrame.setZoomLevel(Number(localStorage.getItem(ZOOM_KEY))));

const api: Api = {
  window: {
    minimize: ask("window:minimize"),
    toggleMaximize: ask("window:toggle-maximize"),
    close: ask("window:close"),
    isMaximized: ask("window:is-maximized"),
    onMaximizeChanged: on("window:maximize-changed"),
  },
  rpc: async (op, payload, takeItems, beside) => {
    const request = { op, payload, inParts: takeItems !== undefined, ...beside };
    const { listId, ...answer } = await ask("rpc:invoke")(request);
    const next = () => (listId ? ask("rpc:nextItems")(listId) : "");
    for (let items = await next(); items; ) {
      // While the page takes these, the host makes the next ones ready.
      if (typeof items !== "string") return items;
      const following = next();
      takeItems?.(items);
      items = await following;
    }
    return answer;
  },
  sync: (op, payload) => ask("sync:invoke")({ op, payload }),
  pickAndParseSpreadsheet: ask("dialog:pickAndParseSpreadsheet"),
  pickAndWriteSpreadsheet: ask("dialog:pickAndWriteSpreadsheet"),
  pickFile: ask("dialog:pickFile"),
  saveFile: ask("dialog:saveFile"),
  saveExportedFile: ask("dialog:saveExportedFile"),
  addSheetRows: ask("dialog:addSheetRows"),
  exportAttendanceGrid: ask("dialog:exportAttendanceGrid"),
  getApproxLocation: ask("geolocation:getApproxLocation"),
  onSessionChanged: on("session:changed"),
  onSyncActivity: on("sync:activity"),
  onChatEvent: on("chat:event"),
  notifications: {
    show: ask("notify:show"),
    onClicked: on("notify:clicked"),
    setBadgeCount: ask("notify:setBadgeCount"),
  },
  whatsapp: {
    show: ask("whatsapp:show"),
    hide: ask("whatsapp:hide"),
    reload: ask("whatsapp:reload"),
    unlink: ask("whatsapp:unlink"),
    close: ask("whatsapp:close"),
    onUnreadChanged: on("whatsapp:unread"),
  },
  onUpdateEvent: on("update:event"),
  quitAndInstallUpdate: ask("update:quitAndInstall"),
  checkForUpdatesNow: ask("update:check"),
  getAppVersion: ask("app:getVersion"),
  getOpenAtLogin: ask("app:getOpenAtLogin"),
  setOpenAtLogin: ask("app:setOpenAtLogin"),
  view: {
    zoomIn: () => zoomTo(Math.min(HIGHEST_ZOOM, webFrame.getZoomLevel() + 1)),
    zoomOut: () => zoomTo(Math.max(LOWEST_ZOOM, webFrame.getZoomLevel() - 1)),
    resetZoom: () => zoomTo(0),
  },
  platform: process.platform,
};

contextBridge.exposeInMainWorld("api", api);
