import { type BrowserWindow, type Rectangle, session, type WebContents, WebContentsView } from "electron";
import type { ViewBounds } from "@/bridge/channels";
import { handleRequest } from "./handleRequest";
import { getMainWindow, sendToRenderer } from "./mainWindow";
import { openExternally } from "./security";

const WHATSAPP_URL = "https://web.whatsapp.com/";
const ALLOWED_PERMISSIONS = new Set(["notifications", "media", "clipboard-sanitized-write"]);
const USER_ID_PATTERN = /^[\w-]{1,64}$/;

/** `page` is stored too, because a closed view loses its `webContents`. */
let activeView: { userId: string; view: WebContentsView; page: WebContents } | undefined;

const preparedPartitions = new Set<string>();
const watchedWindows = new WeakSet<BrowserWindow>();

export function registerWhatsAppIpc(): void {
  handleRequest("whatsapp:show", (userId, bounds) => {
    const window = getMainWindow();
    if (!window || typeof userId !== "string" || !USER_ID_PATTERN.test(userId) || !areValidBounds(bounds))
      return;
    if (activeView?.userId !== userId) destroyView(window);
    activeView ??= createView(window, userId);
    activeView.view.setBounds(toWindowPixels(bounds, window.webContents.getZoomFactor()));
    activeView.view.setVisible(true);
  });
  handleRequest("whatsapp:hide", hideView);
  handleRequest("whatsapp:reload", () => activeView?.page.reload());
  handleRequest("whatsapp:unlink", unlinkPhone);
  handleRequest("whatsapp:close", () => destroyView(getMainWindow()));
}

/** The renderer could send other values than its types promise. */
const areValidBounds = (bounds: ViewBounds | undefined): bounds is ViewBounds =>
  [bounds?.x, bounds?.y, bounds?.width, bounds?.height].every(Number.isFinite);

/** The page's pixels are larger than the window's when the page is zoomed. */
const toWindowPixels = ({ x, y, width, height }: ViewBounds, zoomFactor: number): Rectangle => ({
  x: Math.round(x * zoomFactor),
  y: Math.round(y * zoomFactor),
  width: Math.max(0, Math.round(width * zoomFactor)),
  height: Math.max(0, Math.round(height * zoomFactor)),
});

function hideView(): void {
  activeView?.view.setVisible(false);
}

function createView(window: BrowserWindow, userId: string): NonNullable<typeof activeView> {
  const { partition } = getWhatsAppStorage(userId);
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
  // Otherwise an unsent message would silently prevent the page from reloading.
  page.on("will-prevent-unload", (event) => event.preventDefault());
  page.on("page-title-updated", (_event, title) => {
    // A closed page may still send events.
    if (activeView?.page === page)
      sendToRenderer(getMainWindow(), "whatsapp:unread", parseUnreadCount(title));
  });
  loadWhatsApp(page);
  window.contentView.addChildView(view);
  watchWindow(window);
  return { userId, view, page };
}

/** The title starts with the number of unread chats, as in "(3) WhatsApp". */
const parseUnreadCount = (title: string): number => Number(title.match(/^\((\d+)\)/)?.[1] ?? 0);

function loadWhatsApp(page: WebContents): void {
  // Without a network the view stays empty until the user reloads it.
  page.loadURL(WHATSAPP_URL).catch(() => {});
}

function watchWindow(window: BrowserWindow): void {
  if (watchedWindows.has(window)) return;
  watchedWindows.add(window);
  // Electron doesn't destroy the views of a closed window.
  window.once("closed", () => destroyView());
  // A reloaded page doesn't know that the view covers it. It shows the view again when needed.
  window.webContents.on("did-navigate", hideView);
}

function destroyView(window?: BrowserWindow): void {
  if (!activeView) return;
  const { view, page } = activeView;
  activeView = undefined;
  if (window) {
    window.contentView.removeChildView(view);
    sendToRenderer(window, "whatsapp:unread", 0);
  }
  if (!page.isDestroyed()) page.close();
}

/** Deletes the user's WhatsApp data on this computer. */
async function unlinkPhone(): Promise<void> {
  if (!activeView) return;
  const { page, userId } = activeView;
  // An open WhatsApp page would write its data back.
  await page.loadURL("about:blank").catch(() => {});
  try {
    await getWhatsAppStorage(userId).storage.clearStorageData();
  } finally {
    if (activeView?.page === page) loadWhatsApp(page);
  }
}

/** Each user has a separate browser storage, which survives restarts and sign-outs. */
function getWhatsAppStorage(userId: string) {
  const partition = `persist:whatsapp-${userId}`;
  const storage = session.fromPartition(partition);
  if (preparedPartitions.has(partition)) return { partition, storage };
  preparedPartitions.add(partition);

  storage.setUserAgent(chromeUserAgent());
  storage.setPermissionRequestHandler((_page, permission, decide, details) => {
    // Voice messages need the microphone. The camera isn't allowed.
    const mediaTypes = ("mediaTypes" in details && details.mediaTypes) || [];
    const isAudioOnly = mediaTypes.length > 0 && mediaTypes.every((type) => type === "audio");
    const isAllowed = ALLOWED_PERMISSIONS.has(permission) && (permission !== "media" || isAudioOnly);
    decide(isAllowed && details.requestingUrl.startsWith(WHATSAPP_URL));
  });
  storage.setPermissionCheckHandler(
    // `origin` may already end with a slash.
    (_page, permission, origin) =>
      `${origin}/`.startsWith(WHATSAPP_URL) && ALLOWED_PERMISSIONS.has(permission),
  );
  storage.setDevicePermissionHandler(() => false);
  return { partition, storage };
}

/** Imitates Chrome, because WhatsApp refuses unknown browsers. */
function chromeUserAgent(): string {
  const platforms: Partial<Record<NodeJS.Platform, string>> = {
    darwin: "Macintosh; Intel Mac OS X 10_15_7",
    win32: "Windows NT 10.0; Win64; x64",
  };
  const platform = platforms[process.platform] ?? "X11; Linux x86_64";
  const major = process.versions.chrome.split(".")[0];
  return `Mozilla/5.0 (${platform}) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/${major}.0.0.0 Safari/537.36`;
}
