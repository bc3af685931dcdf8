import { create } from "zustand";

interface PresenceStore {
  /** By user. Whoever isn't in it is offline. */
  online: Readonly<Record<string, boolean>>;
  setOnline: (userId: string, online: boolean) => void;
  /** Those alone are online. */
  replaceAll: (onlineUserIds: readonly string[]) => void;
  isOnline: (userId: string) => boolean;
  reset: () => void;
}

/** Who of the firm is online. */
export const usePresenceStore = create<PresenceStore>()((set, get) => ({
  online: {},
  setOnline: (userId, isOnline) => set(({ online }) => ({ online: { ...online, [userId]: isOnline } })),
  replaceAll: (onlineUserIds) => set({ online: Object.fromEntries(onlineUserIds.map((id) => [id, true])) }),
  isOnline: (userId) => get().online[userId] ?? false,
  reset: () => set({ online: {} }),
}));
