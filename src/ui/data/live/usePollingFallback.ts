import { useEffect } from "react";
import { useLiveConnection } from "@/ui/data/api/liveConnection";
import { refreshEverything } from "./liveEvents";

const POLLING_INTERVAL_MS = 30_000;

/** Some proxies block the live connection. The window then regularly reloads what it shows. */
export function usePollingFallback(): void {
  const isUp = useLiveConnection((connection) => connection.isUp);
  useEffect(() => {
    if (isUp) return;
    const timer = setInterval(() => {
      useLiveConnection.setState({ isPolling: true });
      refreshEverything();
    }, POLLING_INTERVAL_MS);
    return () => {
      clearInterval(timer);
      useLiveConnection.setState({ isPolling: false });
    };
  }, [isUp]);
}
