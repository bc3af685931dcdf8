import { useEffect } from "react";
import { usePermissions } from "./authStore";
import { clientsQuery } from "./clients";
import { invoicesQuery } from "./invoices";
import { useLiveConnection } from "./liveConnection";
import { queryClient } from "./queryClient";
import { servicesQuery } from "./services";
import { tasksQuery } from "./tasks";
import { assignableUsersQuery } from "./team";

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
    queryClient.prefetchQuery(tasksQuery);
    if (seesInvoices) queryClient.prefetchQuery(invoicesQuery());
  }, [isLive, seesInvoices]);
}
