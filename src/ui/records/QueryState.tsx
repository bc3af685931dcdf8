import type { ReactNode } from "react";
import { QueryErrorState } from "./QueryErrorState";

interface QueryStateProps {
  query: { data: unknown; error: unknown; isFetching: boolean; refetch: () => unknown };
  /** What is loaded, as in "Loading clients…". */
  noun: string;
  /** Shown after loading, for example a hint for an empty list. */
  children?: ReactNode;
}

/**
 * Shows that data is being loaded for the first time, or why this has failed. If a later load fails, the old data
 * stays.
 */
export function QueryState({ query, noun, children }: QueryStateProps) {
  if (query.data !== undefined) return children;
  if (query.error && !query.isFetching) {
    return <QueryErrorState noun={noun} error={query.error} onRetry={() => query.refetch()} />;
  }
  return (
    <p role="status" data-unknown className="px-4 py-8 text-center text-faint">
      Loading {noun}…
    </p>
  );
}
