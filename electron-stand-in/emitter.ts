import { EventEmitter } from "node:events";
import { createStrictPrototype } from "./missingMembers";

/** The base class of all classes that replace Electron's. */
export class Emitter extends EventEmitter {
  /** Creates the base class for Electron's class `name`. Calls of missing members throw an error with this name. */
  static createClass(name: string): typeof Emitter {
    class NamedEmitter extends Emitter {}
    Object.setPrototypeOf(NamedEmitter.prototype, createStrictPrototype(name, Emitter.prototype));
    return NamedEmitter;
  }
}

export interface PreventableEvent {
  defaultPrevented: boolean;
  preventDefault(): void;
}

/** Creates the event that listeners receive. `details` contains its additional properties. */
export function createEvent<T extends object>(details?: T): PreventableEvent & T {
  const event = {
    ...(details as T),
    defaultPrevented: false,
    preventDefault() {
      event.defaultPrevented = true;
    },
  };
  return event;
}

/** As in Electron, a closed window or page only supports `isDestroyed` and the methods for listeners. */
const DESTROYED_PROTOTYPE = new Proxy(EventEmitter.prototype, {
  get(target, member, receiver) {
    if (member === "isDestroyed") return () => true;
    if (typeof member === "symbol" || member in target) return Reflect.get(target, member, receiver);
    throw new TypeError("Object has been destroyed");
  },
});

export function markAsDestroyed(emitter: Emitter): void {
  Object.setPrototypeOf(emitter, DESTROYED_PROTOTYPE);
}
