import { app, type BrowserWindow, Notification } from "electron";
import type { NotificationRequest } from "@/bridge/channels";
import { handleRequest } from "./handleRequest";
import { iconPath } from "./iconPath";
import { bringToFront, getMainWindow, sendToRenderer } from "./mainWindow";

const MAX_TITLE = 120;
const MAX_BODY = 300;

/** Notifications must be referenced, or garbage collection removes their click events. */
const shownNotifications = new Set<Notification>();

/** Returns an empty text for any other value, because the server's texts aren't validated. */
function shortenText(value: unknown, limit: number): string {
  if (typeof value !== "string") return "";
  return value.length > limit ? `${value.slice(0, limit - 1)}…` : value;
}

function showNotification({ title, body, target }: NotificationRequest): boolean {
  const window = getMainWindow();
  if (!window || !Notification.isSupported()) return false;
  const isInFront = window.isFocused() && window.isVisible() && !window.isMinimized();
  if (isInFront) return false;

  const notification = new Notification({
    title: shortenText(title, MAX_TITLE),
    body: shortenText(body, MAX_BODY),
    icon: iconPath,
  });
  shownNotifications.add(notification);
  notification.on("click", () => {
    shownNotifications.delete(notification);
    bringToFront();
    sendToRenderer(getMainWindow(), "notify:clicked", target ?? null);
  });
  notification.on("close", ({ reason }) => {
    // After "timedOut" the user can still click the notification in the notification centre of Windows.
    if (reason !== "timedOut") shownNotifications.delete(notification);
  });
  notification.on("failed", () => shownNotifications.delete(notification));
  notification.show();

  if (process.platform === "darwin") app.dock?.bounce("informational");
  else window.flashFrame(true);
  return true;
}

/** Called when a session ends, because the notifications aren't for the next user. */
export function dismissNotifications(): void {
  for (const notification of shownNotifications) notification.close();
  shownNotifications.clear();
}

export function stopFlashOnFocus(window: BrowserWindow): void {
  window.on("focus", () => window.flashFrame(false));
}

/** A badge can only show whole numbers from 0. */
const toBadgeCount = (count: unknown) =>
  Number.isFinite(count) ? Math.max(0, Math.floor(count as number)) : 0;

export function registerNotificationIpc(): void {
  handleRequest("notify:show", showNotification, false);
  handleRequest("notify:setBadgeCount", (count) => void app.setBadgeCount(toBadgeCount(count)));
}
