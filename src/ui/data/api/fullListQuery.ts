import { type Query, type QueryKey, queryOptions, replaceEqualDeep } from "@tanstack/react-query";
import { applyListChanges, type ListAnswer } from "@/contract/listChanges";
import { useLiveConnection } from "./liveConnection";
import { ALWAYS_STALE, queryClient } from "./queryClient";
import { isStale } from "./refresh";

interface ListPage<Item> {
  items: Item[];
  cursor: string | null;
  hasMore: boolean;
}

/** The largest page size that the server allows. */
const PAGE_LIMIT = 200;
/** A loop may block the window for this long without being noticed. */
const SLICE_MS = 10;

export async function fetchAllPages<Item>(
  fetchPage: (pageInput: { limit: number; cursor?: string }) => Promise<ListPage<Item>>,
): Promise<Item[]> {
  const items: Item[] = [];
  let cursor: string | undefined;
  do {
    const page = await fetchPage({ limit: PAGE_LIMIT, cursor });
    items.push(...page.items);
    cursor = page.hasMore && page.cursor ? page.cursor : undefined;
  } while (cursor);
  return items;
}

/**
 * Reuses the cached objects of unchanged records, and the cached list if no record has changed. React and memoized
 * functions then have nothing to update.
 */
async function reuseUnchangedItems<Item extends { id: string }>(
  loaded: Item[],
  cached: Item[],
): Promise<Item[]> {
  const cachedById = new Map(cached.map((item) => [item.id, item]));
  const items: Item[] = [];
  let sliceEnd = performance.now() + SLICE_MS;
  for (const item of loaded) {
    items.push(replaceEqualDeep(cachedById.get(item.id), item));
    if (performance.now() < sliceEnd) continue;
    // Lets other tasks run. Unlike timers, this also works in a hidden window.
    await scheduler.postTask(() => {});
    sliceEnd = performance.now() + SLICE_MS;
  }
  const isSame = items.length === cached.length && items.every((item, index) => item === cached[index]);
  return isSame ? cached : items;
}

/**
 * The stale time of data that stays valid until the server reports a change. Without a live connection, no changes are
 * reported, so the data is always stale.
 */
export const staleTimeOfLiveData = (query: object): number =>
  isStale(query) || !useLiveConnection.getState().isUp ? ALWAYS_STALE : Number.POSITIVE_INFINITY;

const FULL_LIST = {};
/** The server's id for the version of each cached list. */
const listVersions = new WeakMap<object[], string>();

/**
 * All records of a kind that the user may see, for screens that search and filter them locally. They are cached
 * until the user signs out. When a long list is loaded again, the server sends only the changes.
 */
export const fullListQuery = <Item extends { id: string }>(
  queryKey: QueryKey,
  loadList: (options: { heldList?: string }) => Promise<ListAnswer<Item>>,
) =>
  queryOptions({
    queryKey,
    queryFn: async ({ client }) => {
      const cachedList = client.getQueryData<Item[]>(queryKey) ?? [];
      const { items, told } = await loadList({ heldList: listVersions.get(cachedList) });
      const newList = told?.isSinceHeld
        ? applyListChanges(cachedList, items)
        : await reuseUnchangedItems(items as Item[], cachedList);
      if (told) listVersions.set(newList, told.list);
      // Sorting the list in place would break the next update, which refers to cached records by their index.
      return Object.freeze(newList) as Item[];
    },
    structuralSharing: false,
    staleTime: staleTimeOfLiveData,
    gcTime: Number.POSITIVE_INFINITY,
    meta: FULL_LIST,
  });

/** The user always has access to their own mailbox, and it takes long to load. */
const isMailbox = ({ queryKey: [root] }: Query): boolean => String(root).startsWith("email");

/**
 * Called when the user may have lost access to records: removes cached data that no screen shows. Visible data is
 * refreshed separately.
 */
export function clearInactiveQueries(): void {
  const cache = queryClient.getQueryCache();
  for (const query of cache.findAll({ type: "inactive", predicate: (query) => !isMailbox(query) })) {
    const cachedList = query.state.data as object[] | undefined;
    // Long lists are loaded again instead of removed, because the server then sends only the changes. The next screen
    // finds the current list in the cache.
    if (query.meta === FULL_LIST && cachedList && listVersions.has(cachedList))
      query.fetch(undefined, { cancelRefetch: true }).catch(() => {});
    else if (cachedList) cache.remove(query);
  }
}
