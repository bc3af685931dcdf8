import { randomUUID } from "node:crypto";
import type { RpcAnswer } from "@/bridge/channels";
import { rpcErr } from "@/contract/rpc";
import { handleRequest } from "./handleRequest";
import { createOfflineError, type ServerAnswer } from "./httpClient";

const LIST_EXPIRY_MS = 60_000;

const longLists = new Map<string, { itemLines: AsyncGenerator<string, undefined>; expiry: NodeJS.Timeout }>();

/** The page fetches the lines one by one through "rpc:nextItems". */
export function storeItemLines({ itemLines, ...answer }: ServerAnswer): RpcAnswer {
  if (!itemLines) return answer;
  const listId = randomUUID();
  // A page that has been reloaded never fetches the remaining lines.
  const expiry = setTimeout(() => {
    longLists.delete(listId);
    itemLines.return(undefined);
  }, LIST_EXPIRY_MS);
  longLists.set(listId, { itemLines, expiry });
  return { ...answer, listId };
}

export function registerNextItemsIpc(): void {
  handleRequest("rpc:nextItems", async (listId) => {
    const list = longLists.get(listId);
    if (!list) throw new Error("This list isn't available any more. Load it again.");
    list.expiry.refresh();
    try {
      return (await list.itemLines.next()).value ?? "";
    } catch (cause) {
      return rpcErr(createOfflineError(cause).error);
    }
  });
}
