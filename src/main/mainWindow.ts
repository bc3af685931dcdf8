import type { BrowserWindow } from "electron";
import type { EventChannel, Events } from "@/bridge/channels";

let mainWindow: BrowserWindow | undefined;

/** Don't store the result: on macOS the user can close the window and open another one. */
export const getMainWindow = (): BrowserWindow | undefined =>
  mainWindow?.isDestroyed() === false ? mainWindow : undefined;

export function setMainWindow(window: BrowserWindow): void {
  mainWindow = window;
}

export function bringToFront(): void {
  const window = getMainWindow();
  if (!window) return;
  if (window.isMinimized()) window.restore();
  window.show();
  window.focus();
}

/** Does nothing when the window is closed. */
export function sendToRenderer<C extends EventChannel>(
  window: BrowserWindow | undefined,
  channel: C,
  message: Events[C],
): void {
  if (!window || window.isDestroyed() || window.webContents.isDestroyed()) return;
  try {
    window.webContents.send(channel, message);
  } catch {
    // The page was closed after the checks above.
  }
}
