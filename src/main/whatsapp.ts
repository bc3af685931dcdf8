import { type BrowserWindow, type Rectangle, session, type WebContents, WebContentsView } from "electron";
import type { ViewBounds } from "@/bridge/channels";
import { handle } from "./handle";
import { getMainWindow, sendToRenderer } from "./mainWindow";
import { openExternally } from "./security";

const WHATSAPP_URL = "https://web.whatsapp.com/";
const ALLOWED_PERMISSIONS = new Set(["notifications", "media", "clipboard-sanitized-write"]);
const USER_ID_PATTERN = /^[\w-]{1,64}$/;

/** The one view over the window, and whose it is. The view itself forgets its page when that ends. */
let current: { userId: string; view: WebContentsView; page: WebContents } | undefined;

const preparedPartitions = new Set<string>();
const watchedWindows = new WeakSet<BrowserWindow>();

export function registerWhatsAppIpc(): void {
  handle("whatsapp:show", (userId, bounds) => {
    const window = getMainWindow();
    if (!window || typeof userId !== "string" || !USER_ID_PATTERN.test(userId) || !areBounds(bounds)) return;
    if (current?.userId !== userId) destroyView(window);
    current ??= createView(window, userId);
    current.view.setBounds(inWindowPixels(bounds, window.webContents.getZoomFactor()));
    current.view.setVisible(true);
  });
  handle("whatsapp:hide", hideView);
  handle("whatsapp:reload", () => current?.page.reload());
  handle("whatsapp:unlink", unlink);
  handle("whatsapp:close", () => destroyView(getMainWindow()));
}

const areBounds = (bounds: ViewBounds | undefined): bounds is ViewBounds =>
  [bounds?.x, bounds?.y, bounds?.width, bounds?.height].every(Number.isFinite);

/** A zoomed page has larger pixels than its window. */
const inWindowPixels = ({ x, y, width, height }: ViewBounds, zoomFactor: number): Rectangle => ({
  x: Math.round(x * zoomFactor),
  y: Math.round(y * zoomFactor),
  width: Math.max(0, Math.round(width * zoomFactor)),
  height: Math.max(0, Math.round(height * zoomFactor)),
});

function hideView(): void {
  current?.view.setVisible(false);
}

function createView(window: BrowserWindow, userId: string): NonNullable<typeof current> {
  const { partition } = storageOf(userId);
  const view = new WebContentsView({
    webPreferences: {
      partition,
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      webSecurity: true,
      spellcheck: true,
    },
  });
  const page = view.webContents;
  page.setWindowOpenHandler(({ url }) => {
    openExternally(url);
    return { action: "deny" };
  });
  page.on("will-navigate", (event) => {
    if (event.url.startsWith(WHATSAPP_URL)) return;
    event.preventDefault();
    openExternally(event.url);
  });
  // Otherwise a half-written message would keep the page from reloading, without a word.
  page.on("will-prevent-unload", (event) => event.preventDefault());
  page.on("page-title-updated", (_event, title) => {
    // A closed page may still have its say.
    if (current?.page === page) sendToRenderer(getMainWindow(), "whatsapp:unread", unreadIn(title));
  });
  openWhatsApp(page);
  window.contentView.addChildView(view);
  watch(window);
  return { userId, view, page };
}

/** The title begins with the number of unread chats in brackets, if there are any. */
const unreadIn = (title: string): number => Number(title.match(/^\((\d+)\)/)?.[1] ?? 0);

function openWhatsApp(page: WebContents): void {
  // Without a network the view stays empty until it is reloaded.
  page.loadURL(WHATSAPP_URL).catch(() => {});
}

function watch(window: BrowserWindow): void {
  if (watchedWindows.has(window)) return;
  watchedWindows.add(window);
  // The view would outlive its window.
  window.once("closed", () => destroyView());
  // A page that starts anew doesn't know of the view that lies over it. It shows it when it has a place for it.
  window.webContents.on("did-navigate", hideView);
}

function destroyView(window?: BrowserWindow): void {
  if (!current) return;
  const { view, page } = current;
  current = undefined;
  if (window) {
    window.contentView.removeChildView(view);
    sendToRenderer(window, "whatsapp:unread", 0);
  }
  if (!page.isDestroyed()) page.close();
}

/** Makes this computer forget the linked phone. */
async function unlink(): Promise<void> {
  if (!current) return;
  const { page, userId } = current;
  // An open page would write back what it still has in mind.
  await page.loadURL("about:blank").catch(() => {});
  try {
    await storageOf(userId).storage.clearStorageData();
  } finally {
    if (current?.page === page) openWhatsApp(page);
  }
}

/** Each user's own storage, which outlives restarts and sign-outs. */
function storageOf(userId: string) {
  const partition = `persist:whatsapp-${userId}`;
  const storage = session.fromPartition(partition);
  if (preparedPartitions.has(partition)) return { partition, storage };
  preparedPartitions.add(partition);

  storage.setUserAgent(chromeUserAgent());
  storage.setPermissionRequestHandler((_page, permission, decide, details) => {
    // The microphone for voice messages, but not the camera.
    const mediaTypes = ("mediaTypes" in details && details.mediaTypes) || [];
    const isAudioOnly = mediaTypes.length > 0 && mediaTypes.every((type) => type === "audio");
    const isAllowed = ALLOWED_PERMISSIONS.has(permission) && (permission !== "media" || isAudioOnly);
    decide(isAllowed && details.requestingUrl.startsWith(WHATSAPP_URL));
  });
  storage.setPermissionCheckHandler(
    // An origin may come with a slash at its end.
    (_page, permission, origin) =>
      `${origin}/`.startsWith(WHATSAPP_URL) && ALLOWED_PERMISSIONS.has(permission),
  );
  storage.setDevicePermissionHandler(() => false);
  return { partition, storage };
}

/** WhatsApp turns away what it doesn't know as a browser. */
function chromeUserAgent(): string {
  const platforms: Partial<Record<NodeJS.Platform, string>> = {
    darwin: "Macintosh; Intel Mac OS X 10_15_7",
    win32: "Windows NT 10.0; Win64; x64",
  };
  const platform = platforms[process.platform] ?? "X11; Linux x86_64";
  const major = process.versions.chrome.split(".")[0];
  return `Mozilla/5.0 (${platform}) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/${major}.0.0.0 Safari/537.36`;
}
