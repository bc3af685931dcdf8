import { type QueryKey, useQuery } from "@tanstack/react-query";

/**
 * What one member has, or everybody whom the user may see, when no id is asked for. An id that isn't known yet means
 * neither: then nothing is read.
 */
export const usePeopleList = <Query extends { id?: string }, Item>(
  root: QueryKey[0],
  read: (query: Query) => Promise<Item[]>,
  query: Query,
) =>
  useQuery({
    queryKey: [root, "list", query],
    queryFn: () => read(query),
    enabled: !("id" in query) || Boolean(query.id),
  });
