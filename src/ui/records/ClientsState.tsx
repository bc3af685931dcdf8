import type { ComponentProps } from "react";
import { missingRight } from "@/ui/data/engine/ApiError";
import { QueryState } from "./QueryState";

/** Stands where clients would be offered to choose from. Whoever may not see any reads which right he lacks. */
export function ClientsState({ query, children }: Omit<ComponentProps<typeof QueryState>, "what">) {
  const refusal = missingRight(query.error);
  if (refusal) {
    return (
      <p role="status" className="px-3.5 py-3 text-faint">
        {refusal}
      </p>
    );
  }
  return (
    <QueryState query={query} what="clients">
      {children}
    </QueryState>
  );
}
