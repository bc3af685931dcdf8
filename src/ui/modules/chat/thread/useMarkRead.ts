import { useEffect, useSyncExternalStore } from "react";
import type { ChatMessage } from "@/contract/chat";
import { useLiveConnection } from "@/ui/data/api/liveConnection";
import { useAuthStore } from "@/ui/data/authStore";
import { useMarkChatRead } from "@/ui/data/chat";

function subscribeToVisibility(listener: () => void) {
  document.addEventListener("visibilitychange", listener);
  return () => document.removeEventListener("visibilitychange", listener);
}

/** Marks a conversation as read up to its latest message, as soon as the window is visible. */
export function useMarkRead(conversationId: string, latestMessage: ChatMessage | undefined): void {
  const userId = useAuthStore((store) => store.userId);
  const isWindowVisible = useSyncExternalStore(
    subscribeToVisibility,
    () => document.visibilityState === "visible",
  );
  const isConnected = useLiveConnection(({ isUp, isPolling }) => isUp || isPolling);
  const { mutate: markRead } = useMarkChatRead();
  // Sending a message has already marked the earlier ones as read.
  const messageId = latestMessage && latestMessage.senderId !== userId ? latestMessage.id : undefined;
  useEffect(() => {
    // Messages that were read offline are marked as soon as there is a connection again.
    if (isWindowVisible && isConnected && messageId) markRead({ conversationId, messageId });
  }, [isWindowVisible, isConnected, conversationId, messageId, markRead]);
}
