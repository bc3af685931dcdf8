import type { ReactNode } from "react";

export interface ActionTab {
  id: string;
  label: string;
  /** Undefined while the list loads. */
  count?: number;
  content: ReactNode;
}

/** Returns undefined until the query has loaded, because 0 would mean that nothing is waiting. */
export const countIfLoaded = (rows: readonly unknown[], { data }: { data: unknown }) =>
  data === undefined ? undefined : rows.length;
