import { useEffect } from "react";
import { useUnreadChatCount } from "@/ui/data/chat";

/** Shows on the app's icon how many chat messages wait, for as long as somebody is signed in. */
export function useChatBadge(): void {
  const unread = useUnreadChatCount();
  useEffect(() => {
    window.api.notifications.setBadgeCount(unread);
  }, [unread]);
  useEffect(() => () => void window.api.notifications.setBadgeCount(0), []);
}
