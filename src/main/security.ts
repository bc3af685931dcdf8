import { type BrowserWindow, session, shell, type WebContents } from "electron";
import { buildCsp } from "./contentSecurityPolicy";
import { developmentPage } from "./developmentPage";
import { getMainWindow } from "./mainWindow";

/** What the page may do without asking: record a voice message, find the office on the map, copy on a click. */
const PERMISSIONS = new Set(["media", "geolocation", "geolocation-approximate", "clipboard-sanitized-write"]);

const isMainPage = (page: WebContents | null) => page !== null && page === getMainWindow()?.webContents;

export function applySessionSecurity(): void {
  const policy = buildCsp(developmentPage !== undefined);
  const { defaultSession } = session;
  defaultSession.webRequest.onHeadersReceived(({ responseHeaders = {} }, respond) => {
    const kept = Object.entries(responseHeaders).filter(
      ([name]) => name.toLowerCase() !== "content-security-policy",
    );
    respond({ responseHeaders: { ...Object.fromEntries(kept), "Content-Security-Policy": [policy] } });
  });
  defaultSession.setPermissionRequestHandler((page, permission, decide, { isMainFrame }) =>
    decide(isMainPage(page) && isMainFrame && PERMISSIONS.has(permission)),
  );
  defaultSession.setPermissionCheckHandler(
    (page, permission, _origin, { isMainFrame }) =>
      isMainPage(page) && isMainFrame && PERMISSIONS.has(permission),
  );
}

/** Hands a link to the system's browser. Nothing but web pages: other schemes start whatever is registered for them. */
export function openExternally(url: string): void {
  if (!/^https?:\/\//.test(url)) return;
  // No program takes the link: the system says so itself where it can.
  shell.openExternal(url).catch(() => {});
}

const withoutAnchor = (url: string) => url.split("#", 1)[0];

export function hardenWindow({ webContents }: BrowserWindow): void {
  webContents.setWindowOpenHandler(({ url }) => {
    openExternally(url);
    return { action: "deny" };
  });
  webContents.on("will-navigate", (event) => {
    const isSamePage = withoutAnchor(event.url) === withoutAnchor(webContents.getURL());
    const isDevelopment = developmentPage !== undefined && event.url.startsWith("http://localhost:");
    if (!isSamePage && !isDevelopment) event.preventDefault();
  });
  webContents.session.setDevicePermissionHandler(() => false);
}
