import type { QueryKey } from "@tanstack/react-query";
import type { ChatConversation, ChatMessage } from "@/contract/chat";
import type { PageOutput } from "@/contract/registry";
import { useAuthStore } from "./authStore";
import { queryClient } from "./engine/queryClient";
import { refreshKeys } from "./engine/refresh";

// Conversations and messages change in the cache itself, by what the server tells or answers, so that a message
// costs no further request. What isn't cached stays uncached.

type Messages = PageOutput<"chat.listMessages">;

export const CONVERSATIONS_KEY = ["chat", "conversations"] as const;
export const messagesKey = (conversationId: string) => ["chat", "messages", conversationId] as const;

function patch<Data>(queryKey: QueryKey, change: (data: Data) => Data): void {
  queryClient.setQueryData<Data>(queryKey, (data) => data && change(data));
  // A load that runs may have been answered before the change: another one follows it.
  if (queryClient.isFetching({ queryKey, exact: true }) > 0) refreshKeys(queryKey);
}

const patchMessages = (conversationId: string, change: (items: ChatMessage[]) => ChatMessage[]) =>
  patch<Messages>(messagesKey(conversationId), (page) => ({ ...page, items: change(page.items) }));

const patchConversation = (id: string, change: (conversation: ChatConversation) => ChatConversation) =>
  patch<ChatConversation[]>(CONVERSATIONS_KEY, (conversations) =>
    conversations.map((conversation) => (conversation.id === id ? change(conversation) : conversation)),
  );

const patchMessage = (
  { conversationId, id }: Pick<ChatMessage, "conversationId" | "id">,
  change: (message: ChatMessage) => ChatMessage,
) => {
  patchMessages(conversationId, (items) => items.map((item) => (item.id === id ? change(item) : item)));
  patchConversation(conversationId, (conversation) => {
    const { lastMessage } = conversation;
    return lastMessage?.id === id ? { ...conversation, lastMessage: change(lastMessage) } : conversation;
  });
};

export const cachedConversation = (id: string): ChatConversation | undefined =>
  queryClient
    .getQueryData<ChatConversation[]>(CONVERSATIONS_KEY)
    ?.find((conversation) => conversation.id === id);

export const isMessageCached = ({ conversationId, id }: ChatMessage): boolean =>
  queryClient.getQueryData<Messages>(messagesKey(conversationId))?.items.some((item) => item.id === id) ??
  false;

/** A message may come twice: as the answer to its sending and as an event. */
export function applyNewMessage(message: ChatMessage): void {
  const { id, conversationId, senderId, createdAt } = message;
  patchMessages(conversationId, (items) =>
    items.some((item) => item.id === id)
      ? items
      : [...items, message].sort((one, other) => (one.createdAt < other.createdAt ? -1 : 1)),
  );

  const conversation = cachedConversation(conversationId);
  if (!conversation) {
    refreshKeys(CONVERSATIONS_KEY);
    return;
  }
  const { lastMessage, unreadCount, archived } = conversation;
  const isFromOthers = senderId !== useAuthStore.getState().userId;
  // The list may have been read after the message was posted, and the answer to a sending may come after its reply.
  const isLatest = !lastMessage || createdAt > lastMessage.createdAt;
  const changed: ChatConversation = {
    ...conversation,
    lastMessage: isLatest ? message : lastMessage,
    unreadCount: isFromOthers && isLatest ? unreadCount + 1 : unreadCount,
    archived: isFromOthers ? false : archived,
  };
  patch<ChatConversation[]>(CONVERSATIONS_KEY, (conversations) => [
    changed,
    ...conversations.filter((other) => other !== conversation),
  ]);
}

/** The message has changed where it stands. */
export const applyMessageUpdated = (message: ChatMessage): void => patchMessage(message, () => message);

/** The message keeps its place and loses what it said. */
export const applyMessageDeleted = (conversationId: string, id: string): void =>
  patchMessage({ conversationId, id }, (message) => ({
    ...message,
    body: null,
    attachment: null,
    task: null,
    deletedAt: new Date().toISOString(),
  }));

const STATUS_RANK: Record<ChatMessage["status"], number> = { sent: 0, delivered: 1, read: 2 };

/** All messages up to this one have got at least so far. */
export const applyMessageStatus = (
  conversationId: string,
  upToMessageId: string,
  status: ChatMessage["status"],
): void =>
  patchMessages(conversationId, (items) => {
    const upTo = items.find(({ id }) => id === upToMessageId);
    if (!upTo) return items;
    return items.map((item) =>
      item.createdAt <= upTo.createdAt && STATUS_RANK[item.status] < STATUS_RANK[status]
        ? { ...item, status }
        : item,
    );
  });

/** The user has read up to this message. */
export function applyConversationRead(conversationId: string, messageId: string): void {
  const last = cachedConversation(conversationId)?.lastMessage;
  const isAllRead = !last || last.id === messageId || last.senderId === useAuthStore.getState().userId;
  if (isAllRead) patchConversation(conversationId, (conversation) => ({ ...conversation, unreadCount: 0 }));
  // Something came meanwhile: how much, the server knows.
  else refreshKeys(CONVERSATIONS_KEY);
}

export const applyArchived = (conversationId: string, archived: boolean): void =>
  patchConversation(conversationId, (conversation) => ({ ...conversation, archived }));
