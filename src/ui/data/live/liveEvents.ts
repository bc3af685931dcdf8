import { useEffect } from "react";
import type { LiveMessage } from "@/bridge/channels";
import { SIGHT } from "@/contract/constants/liveResources";
import { clearInactiveQueries } from "@/ui/data/api/fullListQuery";
import { useLiveConnection } from "@/ui/data/api/liveConnection";
import { scheduleLiveRefresh } from "@/ui/data/api/liveRefresh";
import { refreshQueries } from "@/ui/data/api/refresh";
import { useAuthStore } from "@/ui/data/authStore";
import {
  applyConversationRead,
  applyMessageDeleted,
  applyMessageStatus,
  applyMessageUpdated,
  applyNewMessage,
  isMessageCached,
} from "@/ui/data/chatCache";
import { saveNotes } from "@/ui/data/notes";
import { usePresenceStore } from "@/ui/data/presenceStore";
import { notifyChatMessage, showServerNotification } from "./desktopNotifications";

const isSignedInUser = (userId: string) => userId === useAuthStore.getState().userId;

/** Changes to these resources may affect the user's own name or permissions. */
const PROFILE_RESOURCES = new Set(["team", "roles", "settings"]);
const DEBOUNCE_MS = 400;
let profileTimer: ReturnType<typeof setTimeout> | undefined;
function scheduleProfileReload(): void {
  clearTimeout(profileTimer);
  profileTimer = setTimeout(() => useAuthStore.getState().restoreSession({ isConnected: true }), DEBOUNCE_MS);
}

/** Reloads all data and the user's permissions, because changes aren't reported without a live connection. */
export function refreshEverything(): void {
  refreshQueries({});
  clearInactiveQueries();
  scheduleProfileReload();
}

function handleEvent(event: LiveMessage): void {
  switch (event.type) {
    case "data.changed":
      if (PROFILE_RESOURCES.has(event.resource)) scheduleProfileReload();
      if (event.resource === SIGHT) clearInactiveQueries();
      else scheduleLiveRefresh(event.resource);
      break;
    case "connection.lost":
      useLiveConnection.setState({ isUp: false });
      break;
    case "session.ready":
      usePresenceStore.getState().replaceAll(event.onlineUserIds);
      refreshEverything();
      useLiveConnection.setState({ isUp: true });
      // Notes that were typed without a connection couldn't be saved.
      saveNotes();
      break;
    case "message.new":
      // Checked before `applyNewMessage`, which adds the message to the cache.
      if (!isSignedInUser(event.message.senderId) && !isMessageCached(event.message))
        notifyChatMessage(event.message);
      applyNewMessage(event.message);
      break;
    case "message.updated":
      applyMessageUpdated(event.message);
      break;
    case "message.deleted":
      applyMessageDeleted(event.conversationId, event.messageId);
      break;
    case "message.status":
      applyMessageStatus(event.conversationId, event.upToMessageId, event.status);
      break;
    case "conversation.read":
      // The user has read the conversation on another device. If others read it, a "message.status" event arrives.
      if (isSignedInUser(event.userId)) applyConversationRead(event.conversationId, event.messageId);
      break;
    case "presence.update":
      usePresenceStore.getState().setOnline(event.userId, event.online);
      break;
    case "notify":
      showServerNotification(event.notification);
  }
}

/** Updates the screens when the server sends an event. */
export const useChatEventSubscription = (): void => useEffect(() => window.api.onChatEvent(handleEvent), []);
