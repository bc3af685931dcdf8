import { create } from "zustand";

interface LiveConnection {
  isUp: boolean;
  /** Whether the window regularly reloads its data, because the connection has been down for a while. */
  isPolling: boolean;
}

/** The connection through which the server reports changes. While it is down, all loaded data may be outdated. */
export const useLiveConnection = create<LiveConnection>()(() => ({ isUp: false, isPolling: false }));
