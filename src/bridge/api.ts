import type { RpcResult } from "@/contract/rpc";
import type { EventChannel, Events, PageRequest, RequestChannel, Requests } from "./channels";

export type Invoke<C extends RequestChannel> = (
  ...args: Parameters<Requests[C]>
) => Promise<ReturnType<Requests[C]>>;
/** Listens to one channel. The returned function stops listening. */
export type Subscribe<C extends EventChannel> = (callback: (message: Events[C]) => void) => () => void;

/** `window.api`: everything the page can use of the main process. */
export interface Api {
  window: {
    minimize: Invoke<"window:minimize">;
    toggleMaximize: Invoke<"window:toggle-maximize">;
    close: Invoke<"window:close">;
    isMaximized: Invoke<"window:is-maximized">;
    onMaximizeChanged: Subscribe<"window:maximize-changed">;
  };
  /** `onItems` gets the items of a long list in chunks, as "rpc:nextItems" returns them. */
  rpc: (
    op: string,
    payload?: unknown,
    onItems?: (items: string) => void,
    options?: Pick<PageRequest, "form" | "heldList">,
  ) => Promise<RpcResult>;
  sync: (op: string, payload?: unknown) => ReturnType<Invoke<"sync:invoke">>;
  pickAndParseSpreadsheet: Invoke<"dialog:pickAndParseSpreadsheet">;
  pickAndWriteSpreadsheet: Invoke<"dialog:pickAndWriteSpreadsheet">;
  pickFile: Invoke<"dialog:pickFile">;
  saveFile: Invoke<"dialog:saveFile">;
  saveExportedFile: Invoke<"dialog:saveExportedFile">;
  addSheetRows: Invoke<"dialog:addSheetRows">;
  exportAttendanceGrid: Invoke<"dialog:exportAttendanceGrid">;
  getApproxLocation: Invoke<"geolocation:getApproxLocation">;
  onSessionChanged: Subscribe<"session:changed">;
  onSyncActivity: Subscribe<"sync:activity">;
  onChatEvent: Subscribe<"chat:event">;
  notifications: {
    show: Invoke<"notify:show">;
    onClicked: Subscribe<"notify:clicked">;
    setBadgeCount: Invoke<"notify:setBadgeCount">;
  };
  whatsapp: {
    show: Invoke<"whatsapp:show">;
    hide: Invoke<"whatsapp:hide">;
    reload: Invoke<"whatsapp:reload">;
    unlink: Invoke<"whatsapp:unlink">;
    close: Invoke<"whatsapp:close">;
    onUnreadChanged: Subscribe<"whatsapp:unread">;
  };
  onUpdateEvent: Subscribe<"update:event">;
  quitAndInstallUpdate: Invoke<"update:quitAndInstall">;
  checkForUpdatesNow: Invoke<"update:check">;
  getAppVersion: Invoke<"app:getVersion">;
  getOpenAtLogin: Invoke<"app:getOpenAtLogin">;
  setOpenAtLogin: Invoke<"app:setOpenAtLogin">;
  /** Each level enlarges the page by a factor of 1.2. */
  view: { zoomIn: () => void; zoomOut: () => void; resetZoom: () => void };
  platform: string;
}
