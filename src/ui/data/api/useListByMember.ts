import { type QueryKey, useQuery } from "@tanstack/react-query";

/**
 * Lists the records of one staff member, or of all whom the user may see if the query has no `id`. With an `id`
 * that is still undefined, nothing is loaded.
 */
export const useListByMember = <Query extends { id?: string }, Item>(
  root: QueryKey[0],
  read: (query: Query) => Promise<Item[]>,
  query: Query,
) =>
  useQuery({
    queryKey: [root, "list", query],
    queryFn: () => read(query),
    enabled: !("id" in query) || Boolean(query.id),
  });
