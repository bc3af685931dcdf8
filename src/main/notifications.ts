import { app, type BrowserWindow, Notification } from "electron";
import type { NotificationRequest } from "@/bridge/channels";
import { handle } from "./handle";
import { icon } from "./icon";
import { bringToFront, getMainWindow, sendToRenderer } from "./mainWindow";

const MAX_TITLE = 120;
const MAX_BODY = 300;

/** Held, because the click on a notification that nobody holds is lost. */
const shown = new Set<Notification>();

/** The text within the limit. What the server sends is checked by nobody, so it may be no text. */
function clip(value: unknown, limit: number): string {
  if (typeof value !== "string") return "";
  return value.length > limit ? `${value.slice(0, limit - 1)}…` : value;
}

function show({ title, body, target }: NotificationRequest): boolean {
  const window = getMainWindow();
  if (!window || !Notification.isSupported()) return false;
  const isInFront = window.isFocused() && window.isVisible() && !window.isMinimized();
  if (isInFront) return false;

  const notification = new Notification({ title: clip(title, MAX_TITLE), body: clip(body, MAX_BODY), icon });
  shown.add(notification);
  notification.on("click", () => {
    shown.delete(notification);
    bringToFront();
    sendToRenderer(getMainWindow(), "notify:clicked", target ?? null);
  });
  notification.on("close", ({ reason }) => {
    // Windows has only put it into the notification centre, where it can still be clicked.
    if (reason !== "timedOut") shown.delete(notification);
  });
  notification.on("failed", () => shown.delete(notification));
  notification.show();

  if (process.platform === "darwin") app.dock?.bounce("informational");
  else window.flashFrame(true);
  return true;
}

/** For the end of a session: whoever signs in next has nothing to do with them. */
export function dismissNotifications(): void {
  for (const notification of shown) notification.close();
  shown.clear();
}

export function stopFlashOnFocus(window: BrowserWindow): void {
  window.on("focus", () => window.flashFrame(false));
}

/** What the badge can show of any value: a whole number from 0. */
const badgeNumber = (count: unknown) =>
  Number.isFinite(count) ? Math.max(0, Math.floor(count as number)) : 0;

export function registerNotificationIpc(): void {
  handle("notify:show", show, false);
  handle("notify:setBadgeCount", (count) => void app.setBadgeCount(badgeNumber(count)));
}
