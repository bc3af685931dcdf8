import { useEffect } from "react";
import { clientsQuery } from "./clients";
import { useLiveConnection } from "./liveConnection";
import { queryClient } from "./queryClient";
import { servicesQuery } from "./services";
import { tasksQuery } from "./tasks";
import { assignableUsersQuery } from "./team";

/** Reads what nearly every screen needs, before the first of them asks for it. */
export function useReadAhead(): void {
  const isLive = useLiveConnection(({ isUp }) => isUp);
  useEffect(() => {
    // What is read before the server tells of changes would have to be read again.
    if (!isLive) return;
    queryClient.prefetchQuery(clientsQuery);
    queryClient.prefetchQuery(servicesQuery);
    queryClient.prefetchQuery(assignableUsersQuery);
    queryClient.prefetchQuery(tasksQuery);
  }, [isLive]);
}
