import { useEffect } from "react";
import { useLiveConnection } from "@/ui/data/engine/liveConnection";
import { catchUp } from "./liveEvents";

const ASKED_EACH_MS = 30_000;

/** Some proxies let no live connection through. The window then asks for what it shows, and for its conversations. */
export function useAskingForNews(): void {
  const isUp = useLiveConnection((connection) => connection.isUp);
  useEffect(() => {
    if (isUp) return;
    const asking = setInterval(() => {
      useLiveConnection.setState({ isAsking: true });
      catchUp();
    }, ASKED_EACH_MS);
    return () => {
      clearInterval(asking);
      useLiveConnection.setState({ isAsking: false });
    };
  }, [isUp]);
}
