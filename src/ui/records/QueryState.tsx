import type { ReactNode } from "react";
import { QueryErrorState } from "./QueryErrorState";

interface QueryStateProps {
  query: { data: unknown; error: unknown; isFetching: boolean; refetch: () => unknown };
  /** What is loaded, in the middle of a sentence: "clients". */
  what: string;
  /** What shows once the load has succeeded: for a list without rows, how to begin. */
  children?: ReactNode;
}

/** Stands where something is loaded for the first time, and says when that fails. Later failures leave what is there. */
export function QueryState({ query, what, children }: QueryStateProps) {
  if (query.data !== undefined) return children;
  if (query.error && !query.isFetching) {
    return <QueryErrorState what={what} error={query.error} onRetry={() => query.refetch()} />;
  }
  return (
    <p role="status" data-unknown className="px-4 py-8 text-center text-faint">
      Loading {what}…
    </p>
  );
}
