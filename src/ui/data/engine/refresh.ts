import type { Query, QueryFilters, QueryKey } from "@tanstack/react-query";
import { ApiError } from "./ApiError";
import { callApi } from "./callApi";
import { queryClient } from "./queryClient";

// A load that began after the page heard of a change holds it. One that was already running may have been answered
// before, so it finishes and one more follows.

interface Load {
  /** Changes and loads are numbered in the order in which they come. */
  number: number;
  startedAt: number;
  /** Until when changes that others make don't load it again. */
  restsUntil: number;
}

/** Other people's changes keep a window loading for a quarter of the time at most, however long a list is. */
const REST_PER_LOAD = 3;
const LONGEST_REST_MS = 30_000;

const cache = queryClient.getQueryCache();
let lastNumber = 0;
const lastChange = new WeakMap<object, number>();
const lastLoad = new WeakMap<object, Load>();

cache.subscribe((event) => {
  if (event.type !== "updated") return;
  const { query, action } = event;
  // One page more of a long list holds nothing of what has changed in those before.
  if (query.state.fetchMeta?.fetchMore) return;
  if (action.type === "fetch") {
    lastLoad.set(query, { number: ++lastNumber, startedAt: performance.now(), restsUntil: 0 });
  } else if (action.type === "error" || (action.type === "success" && !action.manual)) {
    const load = lastLoad.get(query);
    if (!load) return;
    // Of a long list only what has changed is read from now on: the first load doesn't tell how long that takes.
    const isFirst = query.state.dataUpdateCount === 1;
    const rest = isFirst ? 0 : REST_PER_LOAD * (performance.now() - load.startedAt);
    load.restsUntil = performance.now() + Math.min(rest, LONGEST_REST_MS);
  }
});

const ASKED_AGAIN_AFTER_MS = 5000;
let isAskingAgain = false;

const isCutOff = ({ state: { error } }: Query): boolean =>
  error instanceof ApiError && error.code === "offline";

/**
 * Loads what screens couldn't for want of a connection, once the server answers again: until then one small question every
 * few seconds goes out, and the screens stand still.
 */
function askAgainSoon(): void {
  if (isAskingAgain) return;
  isAskingAgain = true;
  setTimeout(async () => {
    const isBack = await callApi("auth.me", { isConnected: true }).then(
      ({ isAsLastKnown }) => !isAsLastKnown,
      () => false,
    );
    isAskingAgain = false;
    const waiting = cache.findAll({ type: "active", predicate: isCutOff });
    if (isBack) for (const query of waiting) query.fetch().catch(() => {});
    else if (waiting.length > 0) askAgainSoon();
  }, ASKED_AGAIN_AFTER_MS);
}

cache.subscribe((event) => {
  if (event.type === "updated" && event.action.type === "error" && isCutOff(event.query)) askAgainSoon();
});

const hasLoadedSince = (query: object, change: number): boolean =>
  (lastLoad.get(query)?.number ?? 0) > change;

/** Whether something has changed since its last load began. */
export const isOld = (query: object): boolean => {
  const change = lastChange.get(query);
  return change !== undefined && !hasLoadedSince(query, change);
};

/** Whether a screen shows it. After signing out, one may still be there for a moment. */
const isShown = (query: Query): boolean => query.isActive() && cache.get(query.queryHash) === query;

/** Says that what was read of these may have changed. */
export function markOld(...filters: QueryFilters[]): Query[] {
  const queries = [...new Set(filters.flatMap((filter) => cache.findAll(filter)))];
  lastNumber += 1;
  for (const query of queries) lastChange.set(query, lastNumber);
  return queries;
}

async function reload(query: Query, change: number): Promise<void> {
  // The load that is running, if there is one.
  const load = query.fetch();
  const holdsChange = hasLoadedSince(query, change);
  await load.catch(() => {});
  if (!holdsChange && isShown(query)) await reload(query, change);
}

/** Loads at once what a screen shows of these. The promise waits for that. */
export async function refresh(...filters: QueryFilters[]): Promise<void> {
  const shown = markOld(...filters).filter(isShown);
  const change = lastNumber;
  await Promise.all(shown.map((query) => reload(query, change)));
}

const SHOWN_WITHIN_MS = 2000;

/** Loads again what screens show, for whoever waits to read how a change ended. On a dead line he has waited long enough. */
export const refreshShown = (): Promise<void> =>
  Promise.race([
    refresh({ type: "active" }),
    new Promise<void>((resolve) => setTimeout(resolve, SHOWN_WITHIN_MS)),
  ]);

/** Refreshes all that was read under these beginnings of keys. */
export const refreshKeys = (...keys: QueryKey[]): Promise<void> =>
  refresh(...keys.map((queryKey) => ({ queryKey })));

/**
 * Loads what screens show and something has changed in, but nothing that is loading or was a moment ago. Tells whether
 * such things are left.
 */
export function refreshOld(): boolean {
  const old = cache.findAll({ type: "active" }).filter(isOld);
  for (const query of old) {
    const isResting = performance.now() < (lastLoad.get(query)?.restsUntil ?? 0);
    if (query.state.fetchStatus === "idle" && !isResting) query.fetch().catch(() => {});
  }
  return old.some(isOld);
}
