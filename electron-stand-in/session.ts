import type { Session as ElectronSession, PermissionRequest } from "electron";
import { app } from "./app";
import { Emitter } from "./emitter";
import { named } from "./lacking";
import type { WebContents } from "./webContents";

type Members = Partial<Omit<ElectronSession, keyof Emitter | "webRequest">>;
type RequestHandler = NonNullable<Parameters<ElectronSession["setPermissionRequestHandler"]>[0]>;
type CheckHandler = NonNullable<Parameters<ElectronSession["setPermissionCheckHandler"]>[0]>;
type Permission = Parameters<RequestHandler>[1];
type HeadersListener = Parameters<ElectronSession["webRequest"]["onHeadersReceived"]>[0];
type HeadersAnswer = Parameters<Parameters<NonNullable<HeadersListener>>[1]>[0];

export interface Header {
  name: string;
  value: string;
}

/** What a page can ask for, with Chromium's name for it. */
const permissions: { permission: Permission; mediaType?: "audio" | "video"; name: string }[] = [
  { permission: "media", mediaType: "audio", name: "microphone" },
  { permission: "media", mediaType: "video", name: "camera" },
  { permission: "geolocation", name: "geolocation" },
  { permission: "notifications", name: "notifications" },
  { permission: "clipboard-read", name: "clipboard-read" },
  { permission: "clipboard-sanitized-write", name: "clipboard-write" },
];

class Session extends Emitter.named("session") implements Members {
  #requestHandler: RequestHandler | null = null;
  #checkHandler: CheckHandler | null = null;
  #headersListener: HeadersListener = null;

  setPermissionRequestHandler(handler: RequestHandler | null) {
    this.#requestHandler = handler;
  }
  setPermissionCheckHandler(handler: CheckHandler | null) {
    this.#checkHandler = handler;
  }
  /** Chromium shows a page no device that nobody has chosen for it, so there is nothing to refuse. */
  setDevicePermissionHandler() {}

  /** Whether both handlers let a page have something. Without a handler everything is allowed. */
  allows(
    page: WebContents,
    permission: Permission,
    url: string,
    mediaType?: "audio" | "video",
  ): Promise<boolean> {
    const origin = new URL(url).origin === "null" ? "file:///" : `${new URL(url).origin}/`;
    const request = { isMainFrame: true, requestingUrl: url, securityOrigin: origin };
    const checked =
      this.#checkHandler?.(page as never, permission, origin, { ...request, mediaType }) ?? true;
    if (!checked) return Promise.resolve(false);
    const details: PermissionRequest = mediaType
      ? ({ ...request, mediaTypes: [mediaType] } as PermissionRequest)
      : request;
    return new Promise((answer) => {
      if (this.#requestHandler) this.#requestHandler(page as never, permission, answer, details);
      else answer(true);
    });
  }

  /** Chromium can't ask when the page does, so it learns the answers before a page loads. */
  applyPermissions(page: WebContents, url: string): void {
    for (const { permission, mediaType, name } of permissions) {
      this.allows(page, permission, url, mediaType)
        .then((isAllowed) => {
          const setting = isAllowed ? "granted" : "denied";
          return app.chromium.devTools.send("Browser.setPermission", { permission: { name }, setting });
        })
        // The page may have gone meanwhile.
        .catch(() => {});
    }
  }

  readonly webRequest = named("webRequest", {
    onHeadersReceived: (first: unknown, second?: unknown) => {
      this.#headersListener = (second ?? first) as HeadersListener;
    },
  });

  /** The headers that the host wants a page from the network to have, if it wants any. */
  async changeHeaders(url: string, statusCode: number, headers: Header[]): Promise<Header[] | undefined> {
    const listener = this.#headersListener;
    if (!listener) return undefined;
    const responseHeaders: Record<string, string[]> = {};
    for (const { name, value } of headers) responseHeaders[name] = [...(responseHeaders[name] ?? []), value];
    const details = { url, statusCode, responseHeaders, method: "GET", resourceType: "mainFrame" };
    const answer = await new Promise<HeadersAnswer>((respond) => listener(details as never, respond));
    if (!answer.responseHeaders) return undefined;
    return Object.entries(answer.responseHeaders).flatMap(([name, values]) =>
      [values].flat().map((value) => ({ name, value })),
    );
  }
}

/** A storage apart from the app's own. Only views use one, and since they load nothing it stays empty. */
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

const partitions = new Map<string, Partition>();

export const session = {
  defaultSession: new Session(),
  fromPartition(name: string): Partition {
    const known = partitions.get(name) ?? new Partition();
    partitions.set(name, known);
    return known;
  },
};
