import type { ReactNode } from "react";

export interface ActionTab {
  id: string;
  label: string;
  /** None while nobody can know. */
  count?: number;
  content: ReactNode;
}

/** A list that isn't there, or not yet, doesn't say that nothing waits. */
export const countOf = (rows: readonly unknown[], { data }: { data: unknown }) =>
  data === undefined ? undefined : rows.length;
