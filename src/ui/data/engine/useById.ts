import { type DataTag, type QueryKey, useQuery } from "@tanstack/react-query";
import { queryClient } from "./queryClient";

/**
 * One record, or what belongs to one. Without its id nothing is read. A whole list that holds the same records shows
 * at once what it knows.
 */
export function useById<Data>(
  root: QueryKey,
  read: (id: string) => Promise<Data>,
  id = "",
  list?: { queryKey: DataTag<QueryKey, (Data & { id: string })[], Error> },
) {
  const known = list && (() => queryClient.getQueryData(list.queryKey)?.find((item) => item.id === id));
  return useQuery({
    queryKey: [...root, id],
    queryFn: () => read(id),
    enabled: id !== "",
    // The library's types reckon with a record that is a function.
    initialData: known as (() => undefined) | undefined,
  });
}
