import type { ReactNode } from "react";

export interface ActionTab {
  id: string;
  label: string;
  /** None while nobody can know. */
  count?: number;
  content: ReactNode;
}

/** A list that couldn't be read doesn't say that nothing waits. */
export const countOf = (rows: readonly unknown[], { isLoadingError }: { isLoadingError: boolean }) =>
  isLoadingError ? undefined : rows.length;
