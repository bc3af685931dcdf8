import { focusManager, notifyManager, QueryCache, QueryClient } from "@tanstack/react-query";
import { ApiError } from "./ApiError";

/** With a `staleTime` of 0, data would count as fresh after the computer's clock was set back. */
export const ALWAYS_STALE = Number.NEGATIVE_INFINITY;

/**
 * The cache of all data that screens have loaded. Data is stale immediately by default: a screen that opens, or a
 * window that gets the focus, shows the cached data and loads it again.
 */
export const queryClient = new QueryClient({
  queryCache: new QueryCache({
    onError: (error, query) => {
      const isForbidden = error instanceof ApiError && error.code === "forbidden";
      // By default, data that the user may not see any more would stay visible. A query with `initialData` would
      // get it back from the full list immediately, so the record's own screen has to check for the error.
      if (isForbidden && !query.options.initialData) query.setState({ data: undefined });
    },
  }),
  defaultOptions: {
    queries: {
      staleTime: ALWAYS_STALE,
      retry: false,
      // Requests go to the main process, which also answers offline.
      networkMode: "always",
      // Never throws. But with a function here, every error renders the component again. Otherwise only components
      // that read `error` would be rendered: a closed menu doesn't, and would show "Loading…" forever once opened.
      throwOnError: () => false,
    },
    // Finished mutations are never read again, and their input may contain a password.
    mutations: { networkMode: "always", gcTime: 0 },
  },
});

// By default, components learn of a running mutation one task later. The second click of a double click comes
// before that, and would save again.
notifyManager.setScheduler(queueMicrotask);

// By default, TanStack Query only notices when the page becomes visible, not when the window gets the focus. A
// minimized window gets the focus while its page still counts as hidden.
focusManager.setEventListener((onFocus) => {
  const listeners = new AbortController();
  const listen = (event: string, listener: () => void) => window.addEventListener(event, listener, listeners);
  // Emails are shown in an iframe. A click there takes the focus from the page, but the user hasn't left the
  // window.
  let isFocusInFrame = false;
  listen("blur", () => {
    isFocusInFrame = document.hasFocus();
  });
  listen("focus", () => isFocusInFrame || onFocus());
  listen("visibilitychange", () => onFocus());
  return () => listeners.abort();
});
