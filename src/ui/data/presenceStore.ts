import { create } from "zustand";

interface PresenceStore {
  /** The keys are user ids. Users without an entry are offline. */
  online: Readonly<Record<string, boolean>>;
  setOnline: (userId: string, online: boolean) => void;
  /** Marks all other users as offline. */
  replaceAll: (onlineUserIds: readonly string[]) => void;
  isOnline: (userId: string) => boolean;
  reset: () => void;
}

/** Which of the firm's users are online. */
export const usePresenceStore = create<PresenceStore>()((set, get) => ({
  online: {},
  setOnline: (userId, isOnline) => set(({ online }) => ({ online: { ...online, [userId]: isOnline } })),
  replaceAll: (onlineUserIds) => set({ online: Object.fromEntries(onlineUserIds.map((id) => [id, true])) }),
  isOnline: (userId) => get().online[userId] ?? false,
  reset: () => set({ online: {} }),
}));
