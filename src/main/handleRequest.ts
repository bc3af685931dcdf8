import { type IpcMainInvokeEvent, ipcMain } from "electron";
import type { RequestChannel, Requests } from "@/bridge/channels";
import { getMainWindow } from "./mainWindow";

type Answer<C extends RequestChannel> = ReturnType<Requests[C]>;

const isFromMainPage = ({ sender }: IpcMainInvokeEvent): boolean => sender === getMainWindow()?.webContents;

/** Answers requests of the main window's page. Any other sender gets `refusal`. */
export function handleRequest<C extends RequestChannel>(
  channel: C,
  run: (...args: Parameters<Requests[C]>) => Answer<C> | Promise<Answer<C>>,
  refusal?: Answer<C> | (() => Answer<C>),
): void {
  ipcMain.handle(channel, (event, ...args) => {
    if (isFromMainPage(event)) return run(...(args as Parameters<Requests[C]>));
    return typeof refusal === "function" ? refusal() : refusal;
  });
}
