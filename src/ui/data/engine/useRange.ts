import { type QueryKey, useQuery } from "@tanstack/react-query";

/** The first and the last day, "YYYY-MM-DD", or empty while the user hasn't chosen one. */
export interface Range {
  from: string;
  to: string;
}

/** What is summed up from one day to another: nothing while one of them is missing. */
export const useRange = <Answer>(
  root: QueryKey,
  read: (range: Range) => Promise<Answer>,
  { from, to }: Range,
) =>
  useQuery({
    queryKey: [...root, from, to],
    queryFn: () => (from && to ? read({ from, to }) : null),
  });
