import type { Notification as ElectronNotification, NotificationConstructorOptions } from "electron";
import { app } from "./app";
import { createEvent, Emitter } from "./emitter";

type Members = Partial<Omit<ElectronNotification, keyof Emitter>>;

/** All notifications that were shown, the newest last. Tests emit the event "click" to click one. */
export const notifications: Notification[] = [];

export class Notification extends Emitter.createClass("Notification") implements Members {
  static isSupported = () => true;
  readonly title: string;
  readonly body: string;

  constructor({ title = "", body = "" }: NotificationConstructorOptions = {}) {
    super();
    if (!app.isReady()) throw new Error("Cannot create Notification before app is ready");
    this.title = title;
    this.body = body;
  }
  show() {
    notifications.push(this);
    this.emit("show", createEvent());
  }
  close() {
    this.emit("close", createEvent());
  }
}
