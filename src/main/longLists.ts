import { randomUUID } from "node:crypto";
import type { RpcAnswer } from "@/bridge/channels";
import { rpcErr } from "@/contract/rpc";
import { handle } from "./handle";
import { type LongAnswer, unreachable } from "./httpClient";

const FORGOTTEN_AFTER_MS = 60_000;

const lists = new Map<string, { lines: AsyncGenerator<string, undefined>; forgetting: NodeJS.Timeout }>();

/** Keeps what follows of a long list, for the page to fetch it line by line while the rest is still on its way. */
export function keepLines({ lines, ...answer }: LongAnswer): RpcAnswer {
  if (!lines) return answer;
  const listId = randomUUID();
  // A page that was loaded anew meanwhile never asks for it.
  const forgetting = setTimeout(() => {
    lists.delete(listId);
    lines.return(undefined);
  }, FORGOTTEN_AFTER_MS);
  lists.set(listId, { lines, forgetting });
  return { ...answer, listId };
}

export function registerLongLists(): void {
  handle("rpc:nextItems", async (listId) => {
    const list = lists.get(listId);
    if (!list) throw new Error("The list isn't kept any longer.");
    list.forgetting.refresh();
    try {
      return (await list.lines.next()).value ?? "";
    } catch (cause) {
      return rpcErr(unreachable(cause).error);
    }
  });
}
