import type { UseQueryResult } from "@tanstack/react-query";

/** Lists of the same kind as one, for `useQueries`: what several clients have, client by client. */
export const joinedLists = <Item>(queries: UseQueryResult<Item[]>[]) => ({
  data: queries.flatMap(({ data = [] }) => data),
  isLoading: queries.some(({ isLoading }) => isLoading),
  /** Why those of some client aren't among them. */
  error: queries.find(({ isLoadingError }) => isLoadingError)?.error,
  refetch: () => Promise.all(queries.map(({ refetch }) => refetch())),
});
