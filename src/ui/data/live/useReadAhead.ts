import { useEffect } from "react";
import { usePermissions } from "@/ui/data/authStore";
import { useUnreadCounting } from "@/ui/data/chat";
import { clientsQuery } from "@/ui/data/clients";
import { useLiveConnection } from "@/ui/data/engine/liveConnection";
import { queryClient } from "@/ui/data/engine/queryClient";
import { invoicesQuery } from "@/ui/data/invoices";
import { servicesQuery } from "@/ui/data/services";
import { tasksQuery } from "@/ui/data/tasks";
import { assignableUsersQuery } from "@/ui/data/team";

const LOOK_EACH_MS = 200;
/** In the morning a whole office starts: where the first screen took long, the windows spread over ten times as long. */
const SPREAD = 10;
const LONGEST_PAUSE_MS = 60_000;

/**
 * Reads what nearly every screen needs, one list after the other, once the first screen stands: on a bad line it would have
 * to wait for them. Whoever opens a screen meanwhile gets its list at once.
 */
export function useReadAhead(): void {
  const isLive = useLiveConnection(({ isUp, isAsking }) => isUp || isAsking);
  const seesInvoices = usePermissions().can("invoices", "view");
  useEffect(() => {
    // What is read before the server tells of changes would have to be read again.
    if (!isLive) return;
    let isLeft = false;
    const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
    async function readAll() {
      const begun = performance.now();
      do await pause(LOOK_EACH_MS);
      while (queryClient.isFetching() > 0);
      const took = performance.now() - begun;
      await pause(Math.min(Math.random() * SPREAD * took, LONGEST_PAUSE_MS));
      if (!isLeft) useUnreadCounting.setState({ hasBegun: true });
      for (const list of [clientsQuery, servicesQuery, assignableUsersQuery, tasksQuery]) {
        if (!isLeft) await queryClient.prefetchQuery(list as typeof clientsQuery);
      }
      if (!isLeft && seesInvoices) await queryClient.prefetchQuery(invoicesQuery());
    }
    readAll();
    return () => {
      isLeft = true;
    };
  }, [isLive, seesInvoices]);
}
