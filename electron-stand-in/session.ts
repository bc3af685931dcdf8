import type { Session as ElectronSession } from "electron";
import { Emitter } from "./emitter";

type Members = Partial<Omit<ElectronSession, keyof Emitter | "webRequest">>;

class Session extends Emitter.named("session") implements Members {
  setPermissionRequestHandler() {}
  setPermissionCheckHandler() {}
  setDevicePermissionHandler() {}

  readonly webRequest = { onHeadersReceived() {} };
}

const partitions = new Map<string, Session>();

export const session = {
  defaultSession: new Session(),
  fromPartition(name: string): Session {
    const known = partitions.get(name) ?? new Session();
    partitions.set(name, known);
    return known;
  },
};
