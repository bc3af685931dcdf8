import { useEffect } from "react";
import { useLiveConnection } from "@/ui/data/api/liveConnection";
import { queryClient } from "@/ui/data/api/queryClient";
import { usePermissions } from "@/ui/data/authStore";
import { useUnreadCountSetting } from "@/ui/data/chat";
import { clientsQuery } from "@/ui/data/clients";
import { invoicesQuery } from "@/ui/data/invoices";
import { servicesQuery } from "@/ui/data/services";
import { tasksQuery } from "@/ui/data/tasks";
import { assignableUsersQuery } from "@/ui/data/team";

const IDLE_CHECK_MS = 200;
/**
 * In the morning, a whole office starts the app at the same time. So each window waits for a random time, up to
 * ten times as long as its first screen took to load.
 */
const SPREAD_FACTOR = 10;
const MAX_DELAY_MS = 60_000;

/**
 * Loads the lists that nearly all screens need, one after another. This only starts after the first screen has
 * loaded, which would otherwise take longer on a slow connection.
 */
export function usePrefetchLists(): void {
  const isLive = useLiveConnection(({ isUp, isPolling }) => isUp || isPolling);
  const canViewInvoices = usePermissions().can("invoices", "view");
  useEffect(() => {
    // Without a live connection, changes aren't reported, and the lists would have to be loaded again.
    if (!isLive) return;
    let isCancelled = false;
    const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
    async function prefetchAll() {
      const startedAt = performance.now();
      do await wait(IDLE_CHECK_MS);
      while (queryClient.isFetching() > 0);
      const loadingTime = performance.now() - startedAt;
      await wait(Math.min(Math.random() * SPREAD_FACTOR * loadingTime, MAX_DELAY_MS));
      if (!isCancelled) useUnreadCountSetting.setState({ isEnabled: true });
      for (const list of [clientsQuery, servicesQuery, assignableUsersQuery, tasksQuery]) {
        if (!isCancelled) await queryClient.prefetchQuery(list as typeof clientsQuery);
      }
      if (!isCancelled && canViewInvoices) await queryClient.prefetchQuery(invoicesQuery());
    }
    prefetchAll();
    return () => {
      isCancelled = true;
    };
  }, [isLive, canViewInvoices]);
}
