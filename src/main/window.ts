import { join } from "node:path";
import { BrowserWindow, screen } from "electron";
import { developmentPageUrl } from "./developmentPageUrl";
import { handleRequest } from "./handleRequest";
import { iconPath } from "./iconPath";
import { bringToFront, getMainWindow, sendToRenderer, setMainWindow } from "./mainWindow";
import { stopFlashOnFocus } from "./notifications";
import { hardenWindow } from "./security";

const DEFAULT_WIDTH = 1600;
const DEFAULT_HEIGHT = 1000;
const MIN_WIDTH = 960;
const MIN_HEIGHT = 560;
/** After this time, the window is shown even if the page hasn't loaded. */
const SHOW_TIMEOUT_MS = 5000;

export function createWindow(): void {
  const { width, height } = screen.getPrimaryDisplay().workAreaSize;
  const window = new BrowserWindow({
    width: Math.min(DEFAULT_WIDTH, width),
    height: Math.min(DEFAULT_HEIGHT, height),
    minWidth: Math.min(MIN_WIDTH, width),
    minHeight: Math.min(MIN_HEIGHT, height),
    show: false,
    frame: false,
    backgroundColor: "#0d1016",
    icon: iconPath,
    webPreferences: {
      preload: join(__dirname, "../bridge/index.cjs"),
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      webSecurity: true,
      spellcheck: false,
      // Needed for the PDF viewer.
      plugins: true,
    },
  });
  setMainWindow(window);
  hardenWindow(window);
  stopFlashOnFocus(window);
  const fitsDefault = width >= DEFAULT_WIDTH && height >= DEFAULT_HEIGHT;
  showWhenReady(window, () => {
    if (!fitsDefault) window.maximize();
    window.show();
  });
  reloadAfterCrash(window);
  // The page asks whether to discard unsaved input, which nobody sees in a minimised window.
  window.webContents.on("will-prevent-unload", bringToFront);
  window.on("maximize", () => sendToRenderer(window, "window:maximize-changed", true));
  window.on("unmaximize", () => sendToRenderer(window, "window:maximize-changed", false));

  const loading = developmentPageUrl
    ? window.loadURL(developmentPageUrl)
    : window.loadFile(join(__dirname, "../page/index.html"));
  // If the page can't be loaded, the window shows the browser's error message.
  loading.catch(() => {});
}

/**
 * Waits for the first of several events, because some Linux systems never send "ready-to-show" for a hidden
 * window.
 */
function showWhenReady(window: BrowserWindow, show: () => void): void {
  let isShown = false;
  const showOnce = () => {
    if (isShown || window.isDestroyed()) return;
    isShown = true;
    clearTimeout(showTimeout);
    show();
  };
  const showTimeout = setTimeout(showOnce, SHOW_TIMEOUT_MS);
  window.once("ready-to-show", showOnce);
  window.webContents.once("did-fail-load", showOnce);
  if (process.platform === "linux") window.webContents.once("did-finish-load", showOnce);
}

/** The window's close button is part of the page, so a crashed page is reloaded, unless it crashed while loading. */
function reloadAfterCrash({ webContents }: BrowserWindow): void {
  let isLoaded = false;
  webContents.on("did-finish-load", () => {
    isLoaded = true;
  });
  webContents.on("render-process-gone", (_event, { reason }) => {
    if (!isLoaded || reason === "clean-exit") return;
    isLoaded = false;
    webContents.reload();
  });
}

export function registerWindowIpc(): void {
  handleRequest("window:minimize", () => getMainWindow()?.minimize());
  handleRequest("window:toggle-maximize", () => {
    const window = getMainWindow();
    if (window?.isMaximized()) window.unmaximize();
    else window?.maximize();
  });
  handleRequest("window:close", () => getMainWindow()?.close());
  handleRequest("window:is-maximized", () => getMainWindow()?.isMaximized() ?? false, false);
}
