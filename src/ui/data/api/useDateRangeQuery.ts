import { type QueryKey, useQuery } from "@tanstack/react-query";

/** The first and the last day, as "YYYY-MM-DD". Empty until the user has chosen one. */
export interface DateRange {
  from: string;
  to: string;
}

/** Loads a summary for a date range. The data is null while one of the dates is missing. */
export const useDateRangeQuery = <Answer>(
  keyPrefix: QueryKey,
  read: (range: DateRange) => Promise<Answer>,
  { from, to }: DateRange,
) =>
  useQuery({
    queryKey: [...keyPrefix, from, to],
    queryFn: () => (from && to ? read({ from, to }) : null),
  });
