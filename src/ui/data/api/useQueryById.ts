import { type DataTag, type QueryKey, useQuery } from "@tanstack/react-query";
import { queryClient } from "./queryClient";

/**
 * Loads a record, or data that belongs to it, by the record's id. Without an id, nothing is loaded. While a record
 * is loading, it is shown as found in the cached `listQuery`.
 */
export function useQueryById<Data>(
  keyPrefix: QueryKey,
  read: (id: string) => Promise<Data>,
  id = "",
  listQuery?: { queryKey: DataTag<QueryKey, (Data & { id: string })[], Error> },
) {
  const findInList =
    listQuery && (() => queryClient.getQueryData(listQuery.queryKey)?.find((item) => item.id === id));
  return useQuery({
    queryKey: [...keyPrefix, id],
    queryFn: () => read(id),
    enabled: id !== "",
    // The cast is needed because the library's types expect that the data itself may be a function.
    initialData: findInList as (() => undefined) | undefined,
  });
}
