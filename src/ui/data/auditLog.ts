import { useInfiniteQuery } from "@tanstack/react-query";
import { useTransition } from "react";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";

type ActivityQuery = Omit<PageInput<"auditLog.listActivity">, "limit">;
/** What narrows the log. */
export type ActivityFilters = Pick<ActivityQuery, "module" | "userId" | "from" | "to" | "q">;

/** Without the filters that aren't set: an empty one would find nothing. */
const chosen = (query: ActivityQuery): ActivityQuery =>
  Object.fromEntries(
    Object.entries(query).filter(([, value]) => value !== undefined && value !== null && value !== ""),
  );

const auditLogHttpSource = {
  /** What happened to one record, its latest 100 entries. */
  list: async (entityType: string, entityId: string) =>
    (await callApi("auditLog.list", { entityType, entityId, limit: 100 })).items,
  /** One page of what happened in the firm. */
  listActivity: (query: ActivityQuery) => callApi("auditLog.listActivity", { ...chosen(query), limit: 50 }),
};

/** What happened to one record, the latest first. */
export const useAuditLog = (entityType: string, entityId: string) =>
  useById(["auditLog", entityType], (id) => auditLogHttpSource.list(entityType, id), entityId);

/** What was done in the firm, the latest first and a page at a time. */
export function useActivityLog(filters: ActivityFilters) {
  const query = useInfiniteQuery({
    queryKey: ["auditLog", "activity", filters],
    queryFn: ({ pageParam: cursor }) => auditLogHttpSource.listActivity({ ...filters, cursor }),
    initialPageParam: undefined as string | undefined,
    getNextPageParam: ({ hasMore, cursor }) => (hasMore ? cursor : null),
  });
  const [isLoadingMore, startLoading] = useTransition();
  const loadMore = () =>
    startLoading(async () => {
      // It would end a load that brings what was just done.
      if (query.isFetching) await query.refetch({ cancelRefetch: false });
      await query.fetchNextPage();
    });
  return { ...query, loadMore, isLoadingMore };
}
