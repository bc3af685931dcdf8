import type { ComponentProps } from "react";
import { missingRightMessage } from "@/ui/data/api/ApiError";
import { QueryState } from "./QueryState";

/**
 * Shown where clients could be chosen, while they load or if that fails. Without the right to see clients, it
 * names the missing right.
 */
export function ClientsQueryState({ query, children }: Omit<ComponentProps<typeof QueryState>, "noun">) {
  const refusal = missingRightMessage(query.error);
  if (refusal) {
    return (
      <p role="status" className="px-3.5 py-3 text-faint">
        {refusal}
      </p>
    );
  }
  return (
    <QueryState query={query} noun="clients">
      {children}
    </QueryState>
  );
}
