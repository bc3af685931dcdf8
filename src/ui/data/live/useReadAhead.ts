import { useEffect } from "react";
import { usePermissions } from "@/ui/data/authStore";
import { clientsQuery } from "@/ui/data/clients";
import { useLiveConnection } from "@/ui/data/engine/liveConnection";
import { queryClient } from "@/ui/data/engine/queryClient";
import { invoicesQuery } from "@/ui/data/invoices";
import { servicesQuery } from "@/ui/data/services";
import { tasksQuery } from "@/ui/data/tasks";
import { assignableUsersQuery } from "@/ui/data/team";

/** Reads what nearly every screen needs, before the first of them asks for it. */
export function useReadAhead(): void {
  const isLive = useLiveConnection(({ isUp }) => isUp);
  const seesInvoices = usePermissions().can("invoices", "view");
  useEffect(() => {
    // What is read before the server tells of changes would have to be read again.
    if (!isLive) return;
    queryClient.prefetchQuery(clientsQuery);
    queryClient.prefetchQuery(servicesQuery);
    queryClient.prefetchQuery(assignableUsersQuery);
    let isLeft = false;
    // One long list after the other: the first stands sooner.
    queryClient.prefetchQuery(tasksQuery).then(() => {
      if (seesInvoices && !isLeft) queryClient.prefetchQuery(invoicesQuery());
    });
    return () => {
      isLeft = true;
    };
  }, [isLive, seesInvoices]);
}
