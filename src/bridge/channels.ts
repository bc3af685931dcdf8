import type { ChatSocketEvent, DesktopNotificationTarget } from "@/contract/liveEvents";
import type { RpcFailure, RpcRequest, RpcResult } from "@/contract/rpc";

/** A file that the user picked. */
export interface PickedFile {
  fileName: string;
  mimeType: string;
  base64Data: string;
}

export type CellValue = string | number | boolean;

export interface ParsedSpreadsheet {
  /** The picked file's full path. */
  fileName: string;
  /** What the columns are called, from the left. */
  headers: string[];
  rows: Record<string, CellValue>[];
  /** The number that each row has in the sheet. */
  rowNumbers: number[];
}

export interface StyledSheet {
  defaultFileName: string;
  sheetName: string;
  title?: string;
  headers: string[];
  rows: (string | number)[][];
  /** Under it the rows before these were handed over. */
  sheetId?: string;
}

export interface ApproxLocation {
  lat: number;
  lng: number;
}

/** What a click on a notification opens. The host hands it back unseen. */
export type NotificationTarget = DesktopNotificationTarget | { kind: "chat"; conversationId: string };

export interface NotificationRequest {
  title: string;
  body: string;
  target: NotificationTarget;
}

/** In the page's own pixels, from its top left corner. */
export interface ViewBounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** An entry of the local store, which shows that changes made offline arrive. */
export interface ProbeItem {
  id: string;
  label: string;
  /** Null until the server has it. */
  serverVersion: number | null;
  updatedAt: string;
  deletedAt: string | null;
}

export interface SyncStatus {
  /** Changes that the server hasn't seen yet. */
  pendingCount: number;
  /** How far the server's changes are known here. */
  cursor: string | null;
  lastSyncedAt: string | null;
}

/** What the page may ask of the local store through "sync:invoke". */
export interface SyncOperations {
  "probe.list": () => ProbeItem[];
  "probe.create": (input: { label: string }) => ProbeItem;
  "probe.update": (input: { id: string; label: string }) => ProbeItem;
  "probe.delete": (input: { id: string }) => Record<string, never>;
  "sync.status": () => SyncStatus;
  /** Exchanges the changes with the server at once. Without a network that changes nothing. */
  "sync.triggerNow": () => SyncStatus;
}

/** What one round of the local store exchanged with the server. */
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

/** A form or a button that sends a change. */
export interface SendingForm {
  /** Where it stands: pressed there again, a change that got no answer is the same one. */
  place: string;
  /** Whether the user has done nothing else since he pressed there before. */
  isPressedAgain: boolean;
}

export interface PageRequest extends RpcRequest {
  /** Whether a long list may come in parts. */
  inParts?: boolean;
  form?: SendingForm;
  /** What the server called the list that the page holds of these. */
  heldList?: string;
}

/** Under the list's id the page fetches the items of a long one, which the answer comes without. */
export type RpcAnswer = RpcResult & { listId?: string };

/** What the page may ask of the host: each channel with its arguments and its answer. */
export interface Requests {
  "window:minimize": () => void;
  "window:toggle-maximize": () => void;
  "window:close": () => void;
  "window:is-maximized": () => boolean;
  "rpc:invoke": (request: PageRequest) => RpcAnswer;
  /** Their text, each behind a sign of its own. None when all were fetched. */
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
  /** Hands over the first rows of a long sheet, part by part. */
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

/** What the server tells of its own accord, and that for now it can't. */
export type LiveMessage = ChatSocketEvent | { type: "connection.lost" };

/** What the host tells the page unasked. */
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
