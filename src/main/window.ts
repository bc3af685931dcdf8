import { join } from "node:path";
import { BrowserWindow, screen } from "electron";
import { developmentPage } from "./developmentPage";
import { handle } from "./handle";
import { icon } from "./icon";
import { bringToFront, getMainWindow, sendToRenderer, setMainWindow } from "./mainWindow";
import { stopFlashOnFocus } from "./notifications";
import { hardenWindow } from "./security";

const DEFAULT_WIDTH = 1600;
const DEFAULT_HEIGHT = 1000;
const MIN_WIDTH = 960;
const MIN_HEIGHT = 560;
/** The window shows after this time at the latest, whatever events are missing. */
const SHOW_WITHIN_MS = 5000;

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
    icon,
    webPreferences: {
      preload: join(__dirname, "../bridge/index.cjs"),
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      webSecurity: true,
      spellcheck: false,
      // The PDF viewer.
      plugins: true,
    },
  });
  setMainWindow(window);
  hardenWindow(window);
  stopFlashOnFocus(window);
  const fitsDefault = width >= DEFAULT_WIDTH && height >= DEFAULT_HEIGHT;
  whenReadyToShow(window, () => {
    if (!fitsDefault) window.maximize();
    window.show();
  });
  reloadAfterCrash(window);
  // The page asks whether to give up what was typed. Nobody sees that in a minimised window.
  window.webContents.on("will-prevent-unload", bringToFront);
  window.on("maximize", () => sendToRenderer(window, "window:maximize-changed", true));
  window.on("unmaximize", () => sendToRenderer(window, "window:maximize-changed", false));

  const loading = developmentPage
    ? window.loadURL(developmentPage)
    : window.loadFile(join(__dirname, "../page/index.html"));
  // A page that can't load shows the browser's own words for it.
  loading.catch(() => {});
}

/** Some Linux machines never tell that a hidden window is ready, so the first of several signs counts. */
function whenReadyToShow(window: BrowserWindow, show: () => void): void {
  let shown = false;
  const showOnce = () => {
    if (shown || window.isDestroyed()) return;
    shown = true;
    clearTimeout(latest);
    show();
  };
  const latest = setTimeout(showOnce, SHOW_WITHIN_MS);
  window.once("ready-to-show", showOnce);
  window.webContents.once("did-fail-load", showOnce);
  if (process.platform === "linux") window.webContents.once("did-finish-load", showOnce);
}

/** Without its page the window has no buttons: it couldn't even be closed. A page that never stood isn't tried again. */
function reloadAfterCrash({ webContents }: BrowserWindow): void {
  let stands = false;
  webContents.on("did-finish-load", () => {
    stands = true;
  });
  webContents.on("render-process-gone", (_event, { reason }) => {
    if (!stands || reason === "clean-exit") return;
    stands = false;
    webContents.reload();
  });
}

export function registerWindowIpc(): void {
  handle("window:minimize", () => getMainWindow()?.minimize());
  handle("window:toggle-maximize", () => {
    const window = getMainWindow();
    if (window?.isMaximized()) window.unmaximize();
    else window?.maximize();
  });
  handle("window:close", () => getMainWindow()?.close());
  handle("window:is-maximized", () => getMainWindow()?.isMaximized() ?? false, false);
}
