import type { IpcMain as ElectronIpcMain, IpcMainInvokeEvent } from "electron";
import { Emitter } from "./emitter";

type Handler = (event: IpcMainInvokeEvent, ...values: unknown[]) => unknown;

class IpcMain
  extends Emitter.createClass("ipcMain")
  implements Partial<Omit<ElectronIpcMain, keyof Emitter>>
{
  readonly #handlers = new Map<string, Handler>();

  handle(channel: string, handler: Handler) {
    if (this.#handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    this.#handlers.set(channel, handler);
  }
  removeHandler(channel: string) {
    this.#handlers.delete(channel);
  }

  async invoke(event: IpcMainInvokeEvent, channel: string, values: unknown[]): Promise<unknown> {
    const handler = this.#handlers.get(channel);
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    return handler(event, ...values);
  }
}

export const ipcMain = new IpcMain();
