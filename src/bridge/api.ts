import type { RpcResult } from "@/contract/rpc";
import type { EventChannel, Events, PageRequest, RequestChannel, Requests } from "./channels";

/** Asks the host on one channel. */
export type Ask<C extends RequestChannel> = (
  ...args: Parameters<Requests[C]>
) => Promise<ReturnType<Requests[C]>>;
/** Listens on one channel until the returned function is called. */
export type Subscribe<C extends EventChannel> = (callback: (message: Events[C]) => void) => () => void;

/** The one object that the page gets of the host: `window.api`. */
export interface Api {
  window: {
    minimize: Ask<"window:minimize">;
    toggleMaximize: Ask<"window:toggle-maximize">;
    close: Ask<"window:close">;
    isMaximized: Ask<"window:is-maximized">;
    onMaximizeChanged: Subscribe<"window:maximize-changed">;
  };
  /** With `takeItems`, the items of a long list arrive there, in parts between which the page can do other things. */
  rpc: (
    op: string,
    payload?: unknown,
    takeItems?: (items: string) => void,
    beside?: Pick<PageRequest, "form" | "heldList">,
  ) => Promise<RpcResult>;
  sync: (op: string, payload?: unknown) => ReturnType<Ask<"sync:invoke">>;
  pickAndParseSpreadsheet: Ask<"dialog:pickAndParseSpreadsheet">;
  pickAndWriteSpreadsheet: Ask<"dialog:pickAndWriteSpreadsheet">;
  pickFile: Ask<"dialog:pickFile">;
  saveFile: Ask<"dialog:saveFile">;
  saveExportedFile: Ask<"dialog:saveExportedFile">;
  addSheetRows: Ask<"dialog:addSheetRows">;
  exportAttendanceGrid: Ask<"dialog:exportAttendanceGrid">;
  getApproxLocation: Ask<"geolocation:getApproxLocation">;
  onSessionChanged: Subscribe<"session:changed">;
  onSyncActivity: Subscribe<"sync:activity">;
  onChatEvent: Subscribe<"chat:event">;
  notifications: {
    show: Ask<"notify:show">;
    onClicked: Subscribe<"notify:clicked">;
    setBadgeCount: Ask<"notify:setBadgeCount">;
  };
  whatsapp: {
    show: Ask<"whatsapp:show">;
    hide: Ask<"whatsapp:hide">;
    reload: Ask<"whatsapp:reload">;
    unlink: Ask<"whatsapp:unlink">;
    close: Ask<"whatsapp:close">;
    onUnreadChanged: Subscribe<"whatsapp:unread">;
  };
  onUpdateEvent: Subscribe<"update:event">;
  quitAndInstallUpdate: Ask<"update:quitAndInstall">;
  checkForUpdatesNow: Ask<"update:check">;
  getAppVersion: Ask<"app:getVersion">;
  getOpenAtLogin: Ask<"app:getOpenAtLogin">;
  setOpenAtLogin: Ask<"app:setOpenAtLogin">;
  /** The page's zoom, in levels of 1.2. */
  view: { zoomIn: () => void; zoomOut: () => void; resetZoom: () => void };
  platform: string;
}
