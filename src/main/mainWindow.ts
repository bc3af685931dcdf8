import type { BrowserWindow } from "electron";
import type { EventChannel, Events } from "@/bridge/channels";

let mainWindow: BrowserWindow | undefined;

/** The window as it is now. On macOS a later one may take its place, so nobody keeps it. */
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

/** Tells the page something. Without a live window nobody is there to hear it, and that is no failure. */
export function sendToRenderer<C extends EventChannel>(
  window: BrowserWindow | undefined,
  channel: C,
  message: Events[C],
): void {
  if (!window || window.isDestroyed() || window.webContents.isDestroyed()) return;
  try {
    window.webContents.send(channel, message);
  } catch {
    // The page went away between the question and the call.
  }
}
