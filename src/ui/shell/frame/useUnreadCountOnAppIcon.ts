import { useEffect } from "react";
import { useUnreadChatCount } from "@/ui/data/chat";

/** Shows the number of unread chat messages on the app's icon, until the user signs out. */
export function useUnreadCountOnAppIcon(): void {
  const unreadCount = useUnreadChatCount();
  useEffect(() => {
    window.api.notifications.setBadgeCount(unreadCount);
  }, [unreadCount]);
  useEffect(() => () => void window.api.notifications.setBadgeCount(0), []);
}
