import { type BrowserWindow, session, shell, type WebContents } from "electron";
import { buildCsp } from "./contentSecurityPolicy";
import { developmentPageUrl } from "./developmentPageUrl";
import { getMainWindow } from "./mainWindow";

/** Granted without asking the user: for voice messages, the office's location and copy buttons. */
const PAGE_PERMISSIONS = new Set([
  "media",
  "geolocation",
  "geolocation-approximate",
  "clipboard-sanitized-write",
]);

const isMainPage = (page: WebContents | null) => page !== null && page === getMainWindow()?.webContents;

export function applySessionSecurity(): void {
  const policy = buildCsp(developmentPageUrl !== undefined);
  const { defaultSession } = session;
  defaultSession.webRequest.onHeadersReceived(({ responseHeaders = {} }, respond) => {
    const otherHeaders = Object.entries(responseHeaders).filter(
      ([name]) => name.toLowerCase() !== "content-security-policy",
    );
    respond({
      responseHeaders: { ...Object.fromEntries(otherHeaders), "Content-Security-Policy": [policy] },
    });
  });
  defaultSession.setPermissionRequestHandler((page, permission, decide, { isMainFrame }) =>
    decide(isMainPage(page) && isMainFrame && PAGE_PERMISSIONS.has(permission)),
  );
  defaultSession.setPermissionCheckHandler(
    (page, permission, _origin, { isMainFrame }) =>
      isMainPage(page) && isMainFrame && PAGE_PERMISSIONS.has(permission),
  );
}

/** Opens only web pages, because other URL schemes can start any program. */
export function openExternally(url: string): void {
  if (!/^https?:\/\//.test(url)) return;
  // This fails if no program can open the link. Most systems then show a message.
  shell.openExternal(url).catch(() => {});
}

const removeUrlFragment = (url: string) => url.split("#", 1)[0];

export function hardenWindow({ webContents }: BrowserWindow): void {
  webContents.setWindowOpenHandler(({ url }) => {
    openExternally(url);
    return { action: "deny" };
  });
  webContents.on("will-navigate", (event) => {
    const isSamePage = removeUrlFragment(event.url) === removeUrlFragment(webContents.getURL());
    const isDevelopment = developmentPageUrl !== undefined && event.url.startsWith("http://localhost:");
    if (!isSamePage && !isDevelopment) event.preventDefault();
  });
  webContents.session.setDevicePermissionHandler(() => false);
}
