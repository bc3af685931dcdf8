import { focusManager, notifyManager, QueryCache, QueryClient } from "@tanstack/react-query";
import { ApiError } from "./ApiError";

/** A time to stay fresh that has run out also when the computer's clock was set back since. */
export const ALREADY_OLD = Number.NEGATIVE_INFINITY;

/**
 * All that screens have read. What was read counts as old at once: a screen that opens, or a window that gets the
 * focus, shows what it has and loads it again.
 */
export const queryClient = new QueryClient({
  queryCache: new QueryCache({
    onError: (error, query) => {
      const isWithdrawn = error instanceof ApiError && error.code === "forbidden";
      // By itself the cache goes on showing what was read before. What a whole list tells of a record would come back at
      // once, so the record's own screen looks at the error.
      if (isWithdrawn && !query.options.initialData) query.setState({ data: undefined });
    },
  }),
  defaultOptions: {
    queries: {
      staleTime: ALREADY_OLD,
      retry: false,
      // The host talks to the network, and it answers without one.
      networkMode: "always",
      // No error is thrown, but each one draws its screen again. Else only what asks for the error would do so, and a
      // menu that is still closed doesn't: it would open on "Loading…" for ever.
      throwOnError: () => false,
    },
    // Nobody asks for a change that is over, and what was typed into one may be a password.
    mutations: { networkMode: "always", gcTime: 0 },
  },
});

// By itself the cache tells screens of a running change one turn later, and the second half of a double click comes
// before that: it would save again.
notifyManager.setScheduler(queueMicrotask);

// By itself the cache only sees the page become visible, not the window getting the focus. One that was minimized gets it
// while its page still counts as hidden.
focusManager.setEventListener((onFocus) => {
  const listening = new AbortController();
  const on = (event: string, listener: () => void) => window.addEventListener(event, listener, listening);
  // A mail's text is a page of its own: whoever clicks there hasn't left the window.
  let hasStayed = false;
  on("blur", () => {
    hasStayed = document.hasFocus();
  });
  on("focus", () => hasStayed || onFocus());
  on("visibilitychange", () => onFocus());
  return () => listening.abort();
});
