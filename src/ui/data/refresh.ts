import type { Query, QueryFilters, QueryKey } from "@tanstack/react-query";
import { queryClient } from "./queryClient";

// A load that began after the page heard of a change holds it. One that was already running may have been answered
// before, so it finishes and one more follows.

const cache = queryClient.getQueryCache();

/** Changes and loads are numbered in the order in which they come. */
let moment = 0;
const lastChange = new WeakMap<Query, number>();
const lastLoad = new WeakMap<Query, number>();

cache.subscribe((event) => {
  if (event.type === "updated" && event.action.type === "fetch") lastLoad.set(event.query, ++moment);
});

const hasLoadedSince = (query: Query, change: number): boolean => (lastLoad.get(query) ?? 0) > change;

/** Whether something has changed since its last load began. */
export const isOld = (query: Query): boolean => {
  const change = lastChange.get(query);
  return change !== undefined && !hasLoadedSince(query, change);
};

/** Whether a screen shows it. After signing out, one may still be there for a moment. */
const isShown = (query: Query): boolean => query.isActive() && cache.get(query.queryHash) === query;

/** Says that what was read of these may have changed. */
export function markOld(...filters: QueryFilters[]): Query[] {
  const queries = [...new Set(filters.flatMap((filter) => cache.findAll(filter)))];
  moment += 1;
  for (const query of queries) lastChange.set(query, moment);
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
  const change = moment;
  await Promise.all(shown.map((query) => reload(query, change)));
}

/** Refreshes all that was read under these beginnings of keys. */
export const refreshKeys = (...keys: QueryKey[]): Promise<void> =>
  refresh(...keys.map((queryKey) => ({ queryKey })));

/** Loads what screens show and something has changed in since; tells whether it has to be asked again. */
export function refreshOld(): boolean {
  const old = cache.findAll({ type: "active" }).filter(isOld);
  for (const query of old) if (query.state.fetchStatus === "idle") query.fetch().catch(() => {});
  return old.some(isOld);
}
