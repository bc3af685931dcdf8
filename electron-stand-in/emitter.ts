import { EventEmitter } from "node:events";
import { lacking } from "./lacking";

/** The ground of every class here: an event emitter whose missing members fail by name. */
export class Emitter extends EventEmitter {
  static named(name: string): typeof Emitter {
    class Named extends Emitter {}
    Object.setPrototypeOf(Named.prototype, lacking(name, Emitter.prototype));
    return Named;
  }
}

export interface PreventableEvent {
  defaultPrevented: boolean;
  preventDefault(): void;
}

/** An event of Electron's, with what else it carries. */
export function preventable<T extends object>(details?: T): PreventableEvent & T {
  const event = {
    ...(details as T),
    defaultPrevented: false,
    preventDefault() {
      event.defaultPrevented = true;
    },
  };
  return event;
}

/** A closed window or page still tells that it is, and lets go of its listeners. All else throws. */
const closedMembers = new Proxy(EventEmitter.prototype, {
  get(target, member, receiver) {
    if (member === "isDestroyed") return () => true;
    if (typeof member === "symbol" || member in target) return Reflect.get(target, member, receiver);
    throw new TypeError("Object has been destroyed");
  },
});

export function destroy(emitter: Emitter): void {
  Object.setPrototypeOf(emitter, closedMembers);
}
