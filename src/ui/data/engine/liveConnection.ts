import { create } from "zustand";

/** Whether the server tells this window of changes. While it doesn't, anything that was read may be old. */
export const useLiveConnection = create<{ isUp: boolean }>()(() => ({ isUp: false }));
