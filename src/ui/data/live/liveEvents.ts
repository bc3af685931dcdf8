import { useEffect } from "react";
import type { LiveMessage } from "@/bridge/channels";
import { SIGHT } from "@/contract/choices/liveResources";
import { useAuthStore } from "@/ui/data/authStore";
import {
  applyConversationRead,
  applyMessageDeleted,
  applyMessageStatus,
  applyMessageUpdated,
  applyNewMessage,
  isMessageCached,
} from "@/ui/data/chatCache";
import { useLiveConnection } from "@/ui/data/engine/liveConnection";
import { scheduleLiveRefresh } from "@/ui/data/engine/liveRefresh";
import { refresh } from "@/ui/data/engine/refresh";
import { dropUnseen } from "@/ui/data/engine/wholeList";
import { saveNotes } from "@/ui/data/notes";
import { usePresenceStore } from "@/ui/data/presenceStore";
import { notifyChatMessage, showServerNotification } from "./desktopNotifications";

const isMe = (userId: string) => userId === useAuthStore.getState().userId;

/** By these the user may be called something else, or may do more or less. */
const CONCERN_RIGHTS = new Set(["team", "roles", "settings"]);
const TOGETHER_MS = 400;
let asking: ReturnType<typeof setTimeout> | undefined;
function askWhoHeIsNow(): void {
  clearTimeout(asking);
  asking = setTimeout(() => useAuthStore.getState().restoreSession({ isConnected: true }), TOGETHER_MS);
}

/** Without a live connection anything may have changed, also what the user may do and see. */
export function catchUp(): void {
  refresh({});
  dropUnseen();
  askWhoHeIsNow();
}

function receive(event: LiveMessage): void {
  switch (event.type) {
    case "data.changed":
      if (CONCERN_RIGHTS.has(event.resource)) askWhoHeIsNow();
      if (event.resource === SIGHT) dropUnseen();
      else scheduleLiveRefresh(event.resource);
      break;
    case "connection.lost":
      useLiveConnection.setState({ isUp: false });
      break;
    case "session.ready":
      usePresenceStore.getState().replaceAll(event.onlineUserIds);
      catchUp();
      useLiveConnection.setState({ isUp: true });
      // What was typed meanwhile couldn't be saved.
      saveNotes();
      break;
    case "message.new":
      // Asked before the message is cached: after that every message would be an old one.
      if (!isMe(event.message.senderId) && !isMessageCached(event.message)) notifyChatMessage(event.message);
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
      // On another of the user's devices. Others' reading comes as a status.
      if (isMe(event.userId)) applyConversationRead(event.conversationId, event.messageId);
      break;
    case "presence.update":
      usePresenceStore.getState().setOnline(event.userId, event.online);
      break;
    case "notify":
      showServerNotification(event.notification);
  }
}

/** Brings what the server tells of its own accord onto the screens. */
export const useChatEventSubscription = (): void => useEffect(() => window.api.onChatEvent(receive), []);
