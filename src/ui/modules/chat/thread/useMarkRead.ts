import { useEffect, useSyncExternalStore } from "react";
import type { ChatMessage } from "@/contract/chat";
import { useLiveConnection } from "@/ui/data/api/liveConnection";
import { useAuthStore } from "@/ui/data/authStore";
import { useMarkChatRead } from "@/ui/data/chat";

function onVisibilityChange(listener: () => void) {
  document.addEventListener("visibilitychange", listener);
  return () => document.removeEventListener("visibilitychange", listener);
}

/** Marks a conversation as read up to the last message that it shows. In a window that nobody sees, once he is back. */
export function useMarkRead(conversationId: string, last: ChatMessage | undefined): void {
  const userId = useAuthStore((store) => store.userId);
  const isSeen = useSyncExternalStore(onVisibilityChange, () => document.visibilityState === "visible");
  const isConnected = useLiveConnection(({ isUp, isPolling }) => isUp || isPolling);
  const { mutate: markRead } = useMarkChatRead();
  // Whoever has written the last one has read what came before.
  const messageId = last && last.senderId !== userId ? last.id : undefined;
  useEffect(() => {
    // What is read without a connection is marked once it is back.
    if (isSeen && isConnected && messageId) markRead({ conversationId, messageId });
  }, [isSeen, isConnected, conversationId, messageId, markRead]);
}
