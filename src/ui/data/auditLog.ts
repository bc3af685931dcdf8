import { useInfiniteQuery } from "@tanstack/react-query";
import { useTransition } from "react";
import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { useQueryById } from "./api/useQueryById";

type ActivityQuery = Omit<RendererInput<"auditLog.listActivity">, "limit">;
export type ActivityFilters = Pick<ActivityQuery, "module" | "userId" | "from" | "to" | "q">;

/** An empty filter would match no entries. */
const withoutEmptyFilters = (query: ActivityQuery): ActivityQuery =>
  Object.fromEntries(
    Object.entries(query).filter(([, value]) => value !== undefined && value !== null && value !== ""),
  );

const auditLogHttpSource = {
  /** Returns the latest 100 entries about one record. */
  list: async (entityType: string, entityId: string) =>
    (await callApi("auditLog.list", { entityType, entityId, limit: 100 })).items,
  /** Returns one page of the entries about the whole firm. */
  listActivity: (query: ActivityQuery) =>
    callApi("auditLog.listActivity", { ...withoutEmptyFilters(query), limit: 50 }),
};

/** The audit log of one record, latest entries first. */
export const useAuditLog = (entityType: string, entityId: string) =>
  useQueryById(["auditLog", entityType], (id) => auditLogHttpSource.list(entityType, id), entityId);

/** The audit log of the whole firm, latest entries first, loaded page by page. */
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
      // `fetchNextPage` would cancel a running refresh, and the newest entries would be missing.
      if (query.isFetching) await query.refetch({ cancelRefetch: false });
      await query.fetchNextPage();
    });
  return { ...query, loadMore, isLoadingMore };
}
