import type { Session as ElectronSession, PermissionRequest } from "electron";
import { app } from "./app";
import { Emitter } from "./emitter";
import { failOnMissingMembers } from "./missingMembers";
import type { WebContents } from "./webContents";

type Members = Partial<Omit<ElectronSession, keyof Emitter | "webRequest">>;
type RequestHandler = NonNullable<Parameters<ElectronSession["setPermissionRequestHandler"]>[0]>;
type CheckHandler = NonNullable<Parameters<ElectronSession["setPermissionCheckHandler"]>[0]>;
type Permission = Parameters<RequestHandler>[1];
type HeadersListener = Parameters<ElectronSession["webRequest"]["onHeadersReceived"]>[0];
type HeadersResponse = Parameters<Parameters<NonNullable<HeadersListener>>[1]>[0];

export interface Header {
  name: string;
  value: string;
}

/** The permissions that a page can request. `name` is the permission's name in the DevTools protocol. */
const PERMISSIONS: { permission: Permission; mediaType?: "audio" | "video"; name: string }[] = [
  { permission: "media", mediaType: "audio", name: "microphone" },
  { permission: "media", mediaType: "video", name: "camera" },
  { permission: "geolocation", name: "geolocation" },
  { permission: "notifications", name: "notifications" },
  { permission: "clipboard-read", name: "clipboard-read" },
  { permission: "clipboard-sanitized-write", name: "clipboard-write" },
];

class Session extends Emitter.createClass("session") implements Members {
  #requestHandler: RequestHandler | null = null;
  #checkHandler: CheckHandler | null = null;
  #headersListener: HeadersListener = null;

  setPermissionRequestHandler(handler: RequestHandler | null) {
    this.#requestHandler = handler;
  }
  setPermissionCheckHandler(handler: CheckHandler | null) {
    this.#checkHandler = handler;
  }
  /** Does nothing, because Chromium only shows devices to a page after a user has chosen them. */
  setDevicePermissionHandler() {}

  /** Returns whether both permission handlers allow a permission. Without handlers, everything is allowed. */
  allows(
    webContents: WebContents,
    permission: Permission,
    url: string,
    mediaType?: "audio" | "video",
  ): Promise<boolean> {
    const origin = new URL(url).origin === "null" ? "file:///" : `${new URL(url).origin}/`;
    const request = { isMainFrame: true, requestingUrl: url, securityOrigin: origin };
    const isCheckPassed =
      this.#checkHandler?.(webContents as never, permission, origin, { ...request, mediaType }) ?? true;
    if (!isCheckPassed) return Promise.resolve(false);
    const details: PermissionRequest = mediaType
      ? ({ ...request, mediaTypes: [mediaType] } as PermissionRequest)
      : request;
    return new Promise((resolve) => {
      if (this.#requestHandler) this.#requestHandler(webContents as never, permission, resolve, details);
      else resolve(true);
    });
  }

  /** Sets the permissions before a page loads, because Chromium can't ask the handlers when the page requests them. */
  applyPermissions(webContents: WebContents, url: string): void {
    for (const { permission, mediaType, name } of PERMISSIONS) {
      this.allows(webContents, permission, url, mediaType)
        .then((isAllowed) => {
          const setting = isAllowed ? "granted" : "denied";
          return app.chromium.devTools.send("Browser.setPermission", { permission: { name }, setting });
        })
        // The page may have closed in the meantime.
        .catch(() => {});
    }
  }

  readonly webRequest = failOnMissingMembers("webRequest", {
    onHeadersReceived: (filterOrListener: unknown, listener?: unknown) => {
      this.#headersListener = (listener ?? filterOrListener) as HeadersListener;
    },
  });

  /** Lets the main process change the headers of a response. Returns undefined if it doesn't change them. */
  async changeHeaders(url: string, statusCode: number, headers: Header[]): Promise<Header[] | undefined> {
    const listener = this.#headersListener;
    if (!listener) return undefined;
    const responseHeaders: Record<string, string[]> = {};
    for (const { name, value } of headers) responseHeaders[name] = [...(responseHeaders[name] ?? []), value];
    const details = { url, statusCode, responseHeaders, method: "GET", resourceType: "mainFrame" };
    const response = await new Promise<HeadersResponse>((resolve) => listener(details as never, resolve));
    if (!response.responseHeaders) return undefined;
    return Object.entries(response.responseHeaders).flatMap(([name, values]) =>
      [values].flat().map((value) => ({ name, value })),
    );
  }
}

/** A session with its own storage. Only views use partitions. They don't load pages, so the storage is always empty. */
export class Partition extends Session {
  #userAgent = "";

  setUserAgent(userAgent: string) {
    this.#userAgent = userAgent;
  }
  getUserAgent() {
    return this.#userAgent;
  }
  async clearStorageData() {}
}

const partitionsByName = new Map<string, Partition>();

export const session = {
  defaultSession: new Session(),
  fromPartition(name: string): Partition {
    const partition = partitionsByName.get(name) ?? new Partition();
    partitionsByName.set(name, partition);
    return partition;
  },
};
