import type { Query, QueryFilters, QueryKey } from "@tanstack/react-query";
import { ApiError } from "./ApiError";
import { callApi } from "./callApi";
import { queryClient } from "./queryClient";

// A load that starts after a change was reported includes this change. A load that was already running may not
// include it, so it finishes and another one follows.

interface Load {
  /** Changes and loads are numbered in one sequence, so that their order is known. */
  number: number;
  startedAt: number;
  /** Until this time (`performance.now()`), other users' changes don't reload the query. */
  pausedUntil: number;
}

/**
 * After each load, a query pauses for three times as long as the load took. So other users' changes keep it
 * loading for at most a quarter of the time.
 */
const PAUSE_PER_LOAD = 3;
const MAX_PAUSE_MS = 30_000;

const cache = queryClient.getQueryCache();
let lastNumber = 0;
const lastChangeNumber = new WeakMap<object, number>();
const lastLoad = new WeakMap<object, Load>();

cache.subscribe((event) => {
  if (event.type !== "updated") return;
  const { query, action } = event;
  // Loading one more page of a long list doesn't update the earlier pages.
  if (query.state.fetchMeta?.fetchMore) return;
  if (action.type === "fetch") {
    lastLoad.set(query, { number: ++lastNumber, startedAt: performance.now(), pausedUntil: 0 });
  } else if (action.type === "error" || (action.type === "success" && !action.manual)) {
    const load = lastLoad.get(query);
    if (!load) return;
    // Later loads of a long list only fetch the changes, so the duration of the first load says nothing about
    // them.
    const isFirst = query.state.dataUpdateCount === 1;
    const pause = isFirst ? 0 : PAUSE_PER_LOAD * (performance.now() - load.startedAt);
    load.pausedUntil = performance.now() + Math.min(pause, MAX_PAUSE_MS);
  }
});

const RETRY_INTERVAL_MS = 5000;
let isRetryScheduled = false;

const hasFailedOffline = ({ state: { error } }: Query): boolean =>
  error instanceof ApiError && error.code === "offline";

/**
 * Reloads the queries that have failed offline, once the server can be reached again. Until then, only a small
 * request is sent every few seconds.
 */
function scheduleOfflineRetry(): void {
  if (isRetryScheduled) return;
  isRetryScheduled = true;
  setTimeout(async () => {
    const isOnline = await callApi("auth.me", { isConnected: true }).then(
      ({ isAsLastKnown }) => !isAsLastKnown,
      () => false,
    );
    isRetryScheduled = false;
    const failedQueries = cache.findAll({ type: "active", predicate: hasFailedOffline });
    if (isOnline) for (const query of failedQueries) query.fetch().catch(() => {});
    else if (failedQueries.length > 0) scheduleOfflineRetry();
  }, RETRY_INTERVAL_MS);
}

cache.subscribe((event) => {
  if (event.type === "updated" && event.action.type === "error" && hasFailedOffline(event.query))
    scheduleOfflineRetry();
});

const hasLoadedSince = (query: object, changeNumber: number): boolean =>
  (lastLoad.get(query)?.number ?? 0) > changeNumber;

/** Whether something has changed since the query's last load started. */
export const isStale = (query: object): boolean => {
  const changeNumber = lastChangeNumber.get(query);
  return changeNumber !== undefined && !hasLoadedSince(query, changeNumber);
};

/**
 * Whether a screen shows the query. After sign-out, a closing screen may still use a query that was removed from
 * the cache.
 */
const isVisible = (query: Query): boolean => query.isActive() && cache.get(query.queryHash) === query;

/** Marks the matching queries as changed, and returns them. */
export function markStale(...filters: QueryFilters[]): Query[] {
  const queries = [...new Set(filters.flatMap((filter) => cache.findAll(filter)))];
  lastNumber += 1;
  for (const query of queries) lastChangeNumber.set(query, lastNumber);
  return queries;
}

async function reloadUntilCurrent(query: Query, changeNumber: number): Promise<void> {
  // If a load is already running, `fetch` returns that one.
  const load = query.fetch();
  const includesChange = hasLoadedSince(query, changeNumber);
  await load.catch(() => {});
  if (!includesChange && isVisible(query)) await reloadUntilCurrent(query, changeNumber);
}

/** Marks the matching queries as stale. Resolves when the visible ones are loaded again. */
export async function refreshQueries(...filters: QueryFilters[]): Promise<void> {
  const visibleQueries = markStale(...filters).filter(isVisible);
  const changeNumber = lastNumber;
  await Promise.all(visibleQueries.map((query) => reloadUntilCurrent(query, changeNumber)));
}

const MAX_REFRESH_WAIT_MS = 2000;

/**
 * Reloads all visible data, to find out whether a change was made although its answer was lost. Stops waiting
 * after two seconds, since the connection may be lost.
 */
export const refreshVisibleQueries = (): Promise<void> =>
  Promise.race([
    refreshQueries({ type: "active" }),
    new Promise<void>((resolve) => setTimeout(resolve, MAX_REFRESH_WAIT_MS)),
  ]);

/** Refreshes all queries whose keys start with one of these. */
export const refreshByKey = (...keys: QueryKey[]): Promise<void> =>
  refreshQueries(...keys.map((queryKey) => ({ queryKey })));

/**
 * Reloads the visible queries that are stale, except those that are loading or paused. Returns whether any stale
 * ones are left.
 */
export function refreshStaleQueries(): boolean {
  const staleQueries = cache.findAll({ type: "active" }).filter(isStale);
  for (const query of staleQueries) {
    const isPaused = performance.now() < (lastLoad.get(query)?.pausedUntil ?? 0);
    if (query.state.fetchStatus === "idle" && !isPaused) query.fetch().catch(() => {});
  }
  return staleQueries.some(isStale);
}
