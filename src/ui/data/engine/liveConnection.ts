import { create } from "zustand";

interface LiveConnection {
  isUp: boolean;
  /** It has been down for a while, and the window asks by itself now and then. */
  isAsking: boolean;
}

/** Whether the server tells this window of changes. While it doesn't, anything that was read may be old. */
export const useLiveConnection = create<LiveConnection>()(() => ({ isUp: false, isAsking: false }));
