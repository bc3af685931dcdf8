import type { UseQueryResult } from "@tanstack/react-query";

/** For `useQueries`: joins the lists of several clients into one. */
export const combineLists = <Item>(queries: UseQueryResult<Item[]>[]) => ({
  data: queries.flatMap(({ data = [] }) => data),
  isLoading: queries.some(({ isLoading }) => isLoading),
  /** The error of the first list that couldn't be loaded. */
  error: queries.find(({ isLoadingError }) => isLoadingError)?.error,
  refetch: () => Promise.all(queries.map(({ refetch }) => refetch())),
});
