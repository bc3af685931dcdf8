import {
  focusManager,
  notifyManager,
  type Query,
  QueryClient,
  type QueryFilters,
  type QueryKey,
  useMutation,
} from "@tanstack/react-query";

/**
 * All that screens have read. What was read counts as old at once: a screen that opens, or a window that gets the
 * focus, shows what it has and loads it again.
 */
export const queryClient = new QueryClient({
  defaultOptions: {
    // The host talks to the network, and it answers without one.
    queries: { staleTime: 0, retry: false, networkMode: "always" },
    mutations: { networkMode: "always" },
  },
});

// By itself the cache tells screens of a running change one turn later, and the second half of a double click comes
// before that: it would save again.
notifyManager.setScheduler(queueMicrotask);

// By itself the cache only sees the page become visible, not the window getting the focus.
focusManager.setEventListener((onFocus) => {
  const focused = () => onFocus(true);
  window.addEventListener("focus", focused);
  return () => window.removeEventListener("focus", focused);
});

const followUps = new Map<string, Promise<void>>();

/** A running load may have been answered before the change, so it finishes and is followed by one more. */
function refreshQuery({ queryHash, queryKey, state, promise }: Query): Promise<void> {
  const reload = () => queryClient.invalidateQueries({ queryKey, exact: true });
  if (state.fetchStatus !== "fetching") return reload();
  let followUp = followUps.get(queryHash);
  if (!followUp) {
    followUp = Promise.resolve(promise)
      .catch(() => {})
      .then(() => {
        followUps.delete(queryHash);
        return reload();
      });
    followUps.set(queryHash, followUp);
  }
  return followUp;
}

/** Marks what was read as old. What a screen shows is loaded again; the promise waits for that. */
export async function refresh(...filters: QueryFilters[]): Promise<void> {
  const cache = queryClient.getQueryCache();
  const queries = new Set(filters.flatMap((filter) => cache.findAll(filter)));
  await Promise.all([...queries].map(refreshQuery));
}

/** Refreshes all that was read under these beginnings of keys. */
export const refreshKeys = (...keys: QueryKey[]): Promise<void> =>
  refresh(...keys.map((queryKey) => ({ queryKey })));

interface ChangeOptions<Input, Result> {
  /** The beginnings of the keys that the change touches. */
  refreshes: QueryKey[] | ((input: Input, result: Result) => QueryKey[]);
  /** Whether the change counts as running until the screen shows it. */
  isAwaited?: boolean;
}

/** A change of the server's data. Once it is made, what it touches loads again. */
export const useChange = <Input = void, Result = unknown>(
  change: (input: Input) => Promise<Result>,
  { refreshes, isAwaited = false }: ChangeOptions<Input, Result>,
) =>
  useMutation({
    mutationFn: change,
    onSuccess: (result, input) => {
      const shown = refreshKeys(...(typeof refreshes === "function" ? refreshes(input, result) : refreshes));
      return isAwaited ? shown : undefined;
    },
  });
