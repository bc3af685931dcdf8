import type { QueryKey } from "@tanstack/react-query";
import type { ChatConversation, ChatMessage } from "@/contract/chat";
import type { RendererOutput } from "@/contract/registry";
import { queryClient } from "./api/queryClient";
import { refreshByKey } from "./api/refresh";
import { useAuthStore } from "./authStore";

// Events and answers from the server change the cached conversations and messages directly, so that a new message
// needs no further request. Conversations that aren't cached stay uncached.

type Messages = RendererOutput<"chat.listMessages">;

export const CONVERSATIONS_KEY = ["chat", "conversations"] as const;
export const messagesKey = (conversationId: string) => ["chat", "messages", conversationId] as const;

function patchCache<Data>(queryKey: QueryKey, change: (data: Data) => Data): void {
  queryClient.setQueryData<Data>(queryKey, (data) => data && change(data));
  // The answer of a running load may not include this change, so another load follows.
  if (queryClient.isFetching({ queryKey, exact: true }) > 0) refreshByKey(queryKey);
}

const patchMessages = (conversationId: string, change: (items: ChatMessage[]) => ChatMessage[]) =>
  patchCache<Messages>(messagesKey(conversationId), (page) => ({ ...page, items: change(page.items) }));

const patchConversation = (id: string, change: (conversation: ChatConversation) => ChatConversation) =>
  patchCache<ChatConversation[]>(CONVERSATIONS_KEY, (conversations) =>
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

export const getCachedConversation = (id: string): ChatConversation | undefined =>
  queryClient
    .getQueryData<ChatConversation[]>(CONVERSATIONS_KEY)
    ?.find((conversation) => conversation.id === id);

export const isMessageCached = ({ conversationId, id }: ChatMessage): boolean =>
  queryClient.getQueryData<Messages>(messagesKey(conversationId))?.items.some((item) => item.id === id) ??
  false;

/** The same message may arrive twice: in the answer to the sender, and in an event. */
export function applyNewMessage(message: ChatMessage): void {
  const { id, conversationId, senderId, createdAt } = message;
  patchMessages(conversationId, (items) =>
    items.some((item) => item.id === id)
      ? items
      : [...items, message].sort((one, other) => (one.createdAt < other.createdAt ? -1 : 1)),
  );

  const conversation = getCachedConversation(conversationId);
  if (!conversation) {
    refreshByKey(CONVERSATIONS_KEY);
    return;
  }
  const { lastMessage, unreadCount, archived } = conversation;
  const isFromOthers = senderId !== useAuthStore.getState().userId;
  // False if the loaded list already includes the message, or if a reply to it has arrived first.
  const isLatest = !lastMessage || createdAt > lastMessage.createdAt;
  const changed: ChatConversation = {
    ...conversation,
    lastMessage: isLatest ? message : lastMessage,
    unreadCount: isFromOthers && isLatest ? unreadCount + 1 : unreadCount,
    archived: isFromOthers ? false : archived,
  };
  patchCache<ChatConversation[]>(CONVERSATIONS_KEY, (conversations) => [
    changed,
    ...conversations.filter((other) => other !== conversation),
  ]);
}

export const applyMessageUpdated = (message: ChatMessage): void => patchMessage(message, () => message);

/** A deleted message keeps its place in the conversation, but loses its content. */
export const applyMessageDeleted = (conversationId: string, id: string): void =>
  patchMessage({ conversationId, id }, (message) => ({
    ...message,
    body: null,
    attachment: null,
    task: null,
    deletedAt: new Date().toISOString(),
  }));

const STATUS_RANK: Record<ChatMessage["status"], number> = { sent: 0, delivered: 1, read: 2 };

/** Sets the status of this message and all earlier ones, unless theirs is already higher. */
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

/** Call this when the user has read all messages up to this one. */
export function applyConversationRead(conversationId: string, messageId: string): void {
  const last = getCachedConversation(conversationId)?.lastMessage;
  const isAllRead = !last || last.id === messageId || last.senderId === useAuthStore.getState().userId;
  if (isAllRead) patchConversation(conversationId, (conversation) => ({ ...conversation, unreadCount: 0 }));
  // Newer messages have arrived. Only the server knows how many are unread.
  else refreshByKey(CONVERSATIONS_KEY);
}

export const applyArchived = (conversationId: string, archived: boolean): void =>
  patchConversation(conversationId, (conversation) => ({ ...conversation, archived }));
