import { type Query, type QueryKey, queryOptions, replaceEqualDeep } from "@tanstack/react-query";
import { type ListAnswer, withHeld } from "@/contract/heldLists";
import { useLiveConnection } from "./liveConnection";
import { ALREADY_OLD, queryClient } from "./queryClient";
import { isOld } from "./refresh";

interface Page<Item> {
  items: Item[];
  cursor: string | null;
  hasMore: boolean;
}

/** The largest page that the server gives. */
const PAGE_LIMIT = 200;
/** How long the browser can be kept waiting without anybody noticing. */
const SLICE_MS = 10;

/** Reads a paged list to its end. */
export async function everyPage<Item>(
  readPage: (place: { limit: number; cursor?: string }) => Promise<Page<Item>>,
): Promise<Item[]> {
  const items: Item[] = [];
  let cursor: string | undefined;
  do {
    const page = await readPage({ limit: PAGE_LIMIT, cursor });
    items.push(...page.items);
    cursor = page.hasMore && page.cursor ? page.cursor : undefined;
  } while (cursor);
  return items;
}

/**
 * The records as they were just read. One that hasn't changed stays the same object, and so does the list when none
 * has: what is drawn or worked out from them needn't be again.
 */
async function withKnown<Item extends { id: string }>(read: Item[], known: Item[]): Promise<Item[]> {
  const knownById = new Map(known.map((item) => [item.id, item]));
  const items: Item[] = [];
  let sliceEnd = performance.now() + SLICE_MS;
  for (const item of read) {
    items.push(replaceEqualDeep(knownById.get(item.id), item));
    if (performance.now() < sliceEnd) continue;
    // All else that waits gets its turn. Timers would do as well, but they stand still in a hidden window.
    await scheduler.postTask(() => {});
    sliceEnd = performance.now() + SLICE_MS;
  }
  const isSame = items.length === known.length && items.every((item, index) => item === known[index]);
  return isSame ? known : items;
}

/** For what stays as it was read until something changes, or the server couldn't have told of it. */
export const untilChanged = (query: object): number =>
  isOld(query) || !useLiveConnection.getState().isUp ? ALREADY_OLD : Number.POSITIVE_INFINITY;

const IS_WHOLE = {};
/** What the server called the lists that are held here. */
const names = new WeakMap<object[], string>();

/**
 * All the firm's records of a kind, for screens that search and filter them by themselves. They are kept for the
 * session. Of a long list that is held already, only what has changed is read.
 */
export const wholeList = <Item extends { id: string }>(
  queryKey: QueryKey,
  read: (held: { heldList?: string }) => Promise<ListAnswer<Item>>,
) =>
  queryOptions({
    queryKey,
    queryFn: async ({ client }) => {
      const held = client.getQueryData<Item[]>(queryKey) ?? [];
      const { items, told } = await read({ heldList: names.get(held) });
      const now = told?.isSinceHeld ? withHeld(held, items) : await withKnown(items as Item[], held);
      if (told) names.set(now, told.list);
      // Sorted in place it would no longer be what the server takes it for.
      return Object.freeze(now) as Item[];
    },
    structuralSharing: false,
    staleTime: untilChanged,
    gcTime: Number.POSITIVE_INFINITY,
    meta: IS_WHOLE,
  });

/** One's own mailbox stays one's own, and reading it is slow. */
const isOwn = ({ queryKey: [root] }: Query): boolean => String(root).startsWith("email");

/** Lets nothing stay that may hold what one doesn't see any more. What screens show they load again by themselves. */
export function dropUnseen(): void {
  const cache = queryClient.getQueryCache();
  for (const query of cache.findAll({ type: "inactive", predicate: (query) => !isOwn(query) })) {
    const held = query.state.data as object[] | undefined;
    // Of a long list little travels, and the next screen that asks for it has it at once.
    if (query.meta === IS_WHOLE && held && names.has(held))
      query.fetch(undefined, { cancelRefetch: true }).catch(() => {});
    else if (held) cache.remove(query);
  }
}
