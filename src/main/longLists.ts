import { randomUUID } from "node:crypto";
import type { RpcAnswer } from "@/bridge/channels";
import { handle } from "./handle";

/** So many records reach the page within a few milliseconds. Thousands at once would hold it up. */
const PART = 500;
const FORGOTTEN_AFTER_MS = 60_000;

const lists = new Map<string, unknown[]>();

/** Keeps the answer's list here if it is a long one, for the page to fetch it part by part. */
export function withoutLongList(answer: RpcAnswer): RpcAnswer {
  if (!answer.ok) return answer;
  const data = answer.data as { items?: unknown } | null;
  const items = data?.items;
  if (!Array.isArray(items) || items.length <= PART) return answer;
  const listId = randomUUID();
  lists.set(listId, items);
  // A page that was loaded anew meanwhile never asks for it.
  setTimeout(() => lists.delete(listId), FORGOTTEN_AFTER_MS);
  return { ...answer, data: { ...data, items: [] }, listId };
}

export function registerLongLists(): void {
  handle("rpc:nextItems", (listId) => {
    const items = lists.get(listId);
    if (!items) throw new Error("The list isn't kept any longer.");
    return items.splice(0, PART);
  });
}
