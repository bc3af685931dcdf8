import type { ChatSocketEvent, DesktopNotificationTarget } from "@/contract/liveEvents";
import type { RpcFailure, RpcRequest, RpcResult } from "@/contract/rpc";

export interface PickedFile {
  fileName: string;
  mimeType: string;
  base64Data: string;
}

export type CellValue = string | number | boolean;

export interface ParsedSpreadsheet {
  /** The picked file's full path. */
  fileName: string;
  headers: string[];
  rows: Record<string, CellValue>[];
  /** Each row's number in the sheet. */
  rowNumbers: number[];
}

export interface StyledSheet {
  defaultFileName: string;
  sheetName: string;
  title?: string;
  headers: string[];
  rows: (string | number)[][];
  /** The id under which "dialog:addSheetRows" has sent the earlier rows. */
  sheetId?: string;
}

export interface ApproxLocation {
  lat: number;
  lng: number;
}

/** What the page opens after a click on a notification. The main process only passes it back. */
export type NotificationTarget = DesktopNotificationTarget | { kind: "chat"; conversationId: string };

export interface NotificationRequest {
  title: string;
  body: string;
  target: NotificationTarget;
}

/** A view's place in the page, in CSS pixels from the top left corner. */
export interface ViewBounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** A test record. In the settings, users can create some to check whether changes made offline reach the server. */
export interface ProbeItem {
  id: string;
  label: string;
  /** Null until the server has stored the item. */
  serverVersion: number | null;
  updatedAt: string;
  deletedAt: string | null;
}

export interface SyncStatus {
  /** Changes that the server hasn't received yet. */
  pendingCount: number;
  /** Marks the last change that was pulled from the server; null or empty before the first pull. */
  cursor: string | null;
  lastSyncedAt: string | null;
}

/** The local store's operations, which the page calls through "sync:invoke". */
export interface SyncOperations {
  "probe.list": () => ProbeItem[];
  "probe.create": (input: { label: string }) => ProbeItem;
  "probe.update": (input: { id: string; label: string }) => ProbeItem;
  "probe.delete": (input: { id: string }) => Record<string, never>;
  "sync.status": () => SyncStatus;
  /** Syncs with the server at once. Offline, the status stays the same. */
  "sync.triggerNow": () => SyncStatus;
}

/** How many changes one sync cycle has sent and received. */
export interface SyncActivity {
  pushed: number;
  pulled: number;
}

export type UpdateEvent =
  | { kind: "checking" }
  | { kind: "available"; version: string }
  | { kind: "not-available" }
  | { kind: "downloading"; percent: number }
  | { kind: "downloaded"; version: string }
  | { kind: "error"; message: string };

/** Identifies the form that sends a change, to recognise a repeated attempt after a lost answer. */
export interface SendingForm {
  /**
   * Where the form is, usually the id of its tab. A change from the same place counts as a repetition even if its
   * input was corrected.
   */
  place: string;
  /** True if the user's last change came from the same form. If its answer was lost, this change repeats it. */
  isRetry: boolean;
}

export interface PageRequest extends RpcRequest {
  /** Whether the answer may omit a long list's items, which the page then fetches through "rpc:nextItems". */
  isStreamed?: boolean;
  form?: SendingForm;
  /** The server's id for the list as the page already has it. The server then sends only what has changed. */
  heldList?: string;
}

/** With a `listId`, the answer lacks the list's items. The page fetches them through "rpc:nextItems". */
export type RpcAnswer = RpcResult & { listId?: string };

/** The page's requests to the main process: each channel with its arguments and its result. */
export interface Requests {
  "window:minimize": () => void;
  "window:toggle-maximize": () => void;
  "window:close": () => void;
  "window:is-maximized": () => boolean;
  "rpc:invoke": (request: PageRequest) => RpcAnswer;
  /**
   * The next items as JSON, without the list's brackets: `,{"id":"1"},{"id":"2"}`. The first character is a comma, or a
   * blank before the first item. An empty text means that there are no more items.
   */
  "rpc:nextItems": (listId: string) => string | RpcFailure;
  "sync:invoke": (request: RpcRequest) => RpcResult;
  "dialog:pickAndParseSpreadsheet": () => ParsedSpreadsheet | null;
  "dialog:pickAndWriteSpreadsheet": (request: {
    suggestedName: string;
    rows: Record<string, CellValue | null | undefined>[];
  }) => boolean;
  "dialog:pickFile": () => PickedFile | null;
  "dialog:saveFile": (request: { suggestedName: string; base64Data: string }) => boolean;
  "dialog:saveExportedFile": (request: {
    defaultFileName: string;
    filterName: string;
    filterExtensions: string[];
    base64Data: string;
  }) => boolean;
  /** Sends the first rows of a long sheet in parts. "dialog:exportAttendanceGrid" sends the last ones. */
  "dialog:addSheetRows": (sheetId: string, rows: StyledSheet["rows"]) => void;
  "dialog:exportAttendanceGrid": (sheet: StyledSheet) => boolean;
  "geolocation:getApproxLocation": () => ApproxLocation | null;
  "notify:show": (request: NotificationRequest) => boolean;
  "notify:setBadgeCount": (count: number) => void;
  "whatsapp:show": (userId: string, bounds: ViewBounds) => void;
  "whatsapp:hide": () => void;
  "whatsapp:reload": () => void;
  "whatsapp:unlink": () => void;
  "whatsapp:close": () => void;
  "update:quitAndInstall": () => void;
  "update:check": () => void;
  "app:getVersion": () => string;
  "app:getOpenAtLogin": () => boolean;
  "app:setOpenAtLogin": (enabled: boolean) => boolean;
}

/** An event from the server, or the loss of the connection to it. */
export type LiveMessage = ChatSocketEvent | { type: "connection.lost" };

/** Messages that the main process sends to the page. */
export interface Events {
  "window:maximize-changed": boolean;
  "session:changed": { authenticated: false };
  "sync:activity": SyncActivity;
  "chat:event": LiveMessage;
  "notify:clicked": NotificationTarget | null;
  "whatsapp:unread": number;
  "update:event": UpdateEvent;
}

export type RequestChannel = keyof Requests;
export type EventChannel = keyof Events;
