// The app caches long lists. When it reads a list again, it sends the id of the cached version, and the server returns
// only what has changed.

import type { RpcSuccess } from "./rpc";

/** These lists grow over the years, so the server sends only their changes. */
export const longLists = [
  "chat.listConversations",
  "invoices.list",
  "leads.list",
  "payments.list",
  "secretarial.companies.list",
  "secretarial.templates.list",
  "tasks.list",
] as const;

/** The request header with the id of the cached list. */
export const CACHED_LIST_HEADER = "held-list";

/** A range of unchanged records in the cached list: the index of the first one, and their number. */
type CachedRange = [from: number, count: number];

export interface ListAnswer<Item> {
  items: (Item | CachedRange)[];
  told?: RpcSuccess["told"];
}

/**
 * Describes the new list by its difference from the cached one. Unchanged records become ranges of the cached list, and
 * deleted ones are left out.
 */
export function findListChanges<Item extends object>(
  cached: readonly Item[],
  current: readonly Item[],
): (Item | CachedRange)[] {
  const cachedIndexes = new Map(cached.map((item, index) => [item, index]));
  const changes: (Item | CachedRange)[] = [];
  let range: CachedRange | undefined;
  for (const item of current) {
    const index = cachedIndexes.get(item);
    if (range && index === range[0] + range[1]) range[1] += 1;
    else {
      range = index === undefined ? undefined : [index, 1];
      changes.push(range ?? item);
    }
  }
  return changes;
}

/** Rebuilds the whole list. Returns `cached` itself if nothing has changed. */
export function applyListChanges<Item extends object>(
  cached: Item[],
  changes: readonly (Item | CachedRange)[],
): Item[] {
  const [first] = changes;
  if (changes.length === 1 && Array.isArray(first) && first[1] === cached.length) return cached;
  return changes.flatMap((part) => (Array.isArray(part) ? cached.slice(part[0], part[0] + part[1]) : part));
}
