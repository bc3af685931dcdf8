import { queryOptions, useQuery } from "@tanstack/react-query";
import { callApi } from "./callApi";
import { usePresenceStore } from "./presenceStore";

export const chatHttpSource = {
  listConversations: async () => (await callApi("chat.listConversations", {})).items,
};

const conversationsQuery = queryOptions({
  queryKey: ["chat", "conversations"],
  queryFn: async () => {
    const conversations = await chatHttpSource.listConversations();
    // Only here: later the cached list changes with every message, while its flags stay as old as they are.
    const read = conversations
      .flatMap(({ participants }) => participants)
      .map(({ userId, online }) => [userId, online]);
    usePresenceStore.setState(({ online }) => ({ online: { ...online, ...Object.fromEntries(read) } }));
    return conversations;
  },
});

/** The user's conversations, the latest first. */
export const useConversations = () => useQuery(conversationsQuery);

/** Of all conversations together, archived ones included; 0 while nothing is known. */
export const useUnreadChatCount = (): number =>
  useQuery({
    ...conversationsQuery,
    select: (conversations) => conversations.reduce((sum, { unreadCount }) => sum + unreadCount, 0),
  }).data ?? 0;
