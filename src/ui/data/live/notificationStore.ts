import { create } from "zustand";

interface NotificationStore {
  /** Whether this device shows desktop notifications. The choice applies to all users of the device. */
  enabled: boolean;
  setEnabled: (enabled: boolean) => void;
  /** The conversation that the chat screen has to open after a click on its notification. */
  requestedConversationId: string | null;
  requestConversation: (conversationId: string | null) => void;
}

const STORAGE_KEY = "kavlo.notifications.enabled";

function readStoredChoice(): boolean {
  try {
    return localStorage.getItem(STORAGE_KEY) !== "off";
  } catch {
    return true;
  }
}

export const useNotificationStore = create<NotificationStore>()((set) => ({
  enabled: readStoredChoice(),
  setEnabled: (enabled) => {
    try {
      localStorage.setItem(STORAGE_KEY, enabled ? "on" : "off");
    } catch {
      // If the choice can't be stored, it is valid until the app restarts.
    }
    set({ enabled });
  },
  requestedConversationId: null,
  requestConversation: (requestedConversationId) => set({ requestedConversationId }),
}));
