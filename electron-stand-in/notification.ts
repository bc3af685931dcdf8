import type { Notification as ElectronNotification, NotificationConstructorOptions } from "electron";
import { app } from "./app";
import { Emitter, preventable } from "./emitter";

type Members = Partial<Omit<ElectronNotification, keyof Emitter>>;

/** All that were shown, the newest last. To click one, emit its "click". */
export const notifications: Notification[] = [];

export class Notification extends Emitter.named("Notification") implements Members {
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
    this.emit("show", preventable());
  }
  close() {
    this.emit("close", preventable());
  }
}
