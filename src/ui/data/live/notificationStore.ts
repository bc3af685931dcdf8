import { create } from "zustand";

interface NotificationStore {
  /** Whether this device shows desktop notifications, whoever is signed in. */
  enabled: boolean;
  setEnabled: (enabled: boolean) => void;
  /** The conversation that a clicked notification asked the chat screen to open. */
  requestedConversationId: string | null;
  requestConversation: (conversationId: string | null) => void;
}

const STORAGE_KEY = "kavlo.notifications.enabled";

function wasEnabled(): boolean {
  try {
    return localStorage.getItem(STORAGE_KEY) !== "off";
  } catch {
    return true;
  }
}

export const useNotificationStore = create<NotificationStore>()((set) => ({
  enabled: wasEnabled(),
  setEnabled: (enabled) => {
    try {
      localStorage.setItem(STORAGE_KEY, enabled ? "on" : "off");
    } catch {
      // The choice then holds until the next start.
    }
    set({ enabled });
  },
  requestedConversationId: null,
  requestConversation: (requestedConversationId) => set({ requestedConversationId }),
}));
