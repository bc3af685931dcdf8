import { useMutation, useQuery } from "@tanstack/react-query";
import { create } from "zustand";
import type { SendingForm } from "@/bridge/channels";
import type { ChatConversation } from "@/contract/chat";
import type { ListAnswer } from "@/contract/listChanges";
import type { RendererInput } from "@/contract/registry";
import { showErrorToast } from "@/ui/kit/overlays/toastStore";
import { callApi } from "./api/callApi";
import { fullListQuery } from "./api/fullListQuery";
import { refreshAfterChange } from "./api/liveRefresh";
import { refreshByKey } from "./api/refresh";
import { runInSequence } from "./api/runningChanges";
import { useQueryById } from "./api/useQueryById";
import {
  applyArchived,
  applyConversationRead,
  applyMessageDeleted,
  applyNewMessage,
  CONVERSATIONS_KEY,
  messagesKey,
} from "./chatCache";
import { usePresenceStore } from "./presenceStore";

type OutgoingInput<Id extends "chat.sendMessage" | "chat.uploadAttachment"> = RendererInput<Id> & {
  /**
   * Whether sending has failed before. If the first attempt did succeed, the server doesn't create a second
   * message.
   */
  isRetry?: boolean;
};

/**
 * The unique `place` makes sure that only a message with the same text counts as a repetition, and not one that
 * was written since.
 */
const createRetryForm = (): SendingForm => ({ place: crypto.randomUUID(), isRetry: true });

export const chatHttpSource = {
  getOrCreateDirectConversation: (userId: string) =>
    callApi("chat.getOrCreateDirectConversation", { userId }),
  /** Returns only the latest messages. */
  listMessages: (conversationId: string) => callApi("chat.listMessages", { conversationId }),
  sendMessage: ({ isRetry, ...input }: OutgoingInput<"chat.sendMessage">) =>
    callApi("chat.sendMessage", input, isRetry ? { form: createRetryForm() } : undefined),
  uploadAttachment: ({ isRetry, ...input }: OutgoingInput<"chat.uploadAttachment">) =>
    callApi("chat.uploadAttachment", input, isRetry ? { form: createRetryForm() } : undefined),
  getAttachmentFile: (id: string) => callApi("chat.getAttachment", { id }),
  markRead: (input: RendererInput<"chat.markRead">) => callApi("chat.markRead", input),
  deleteMessage: (messageId: string) => callApi("chat.deleteMessage", { messageId }),
  createTaskFromServiceRequest: (input: RendererInput<"chat.createTaskFromServiceRequest">) =>
    callApi("chat.createTaskFromServiceRequest", input),
  setArchived: (input: RendererInput<"chat.setArchived">) => callApi("chat.setArchived", input),
};

const conversationsQuery = fullListQuery(CONVERSATIONS_KEY, async (options) => {
  const answer = await callApi("chat.listConversations", {}, options);
  // Only sets who is online when the list is loaded. Later, the cached list changes with each message, but its
  // `online` flags stay old.
  const onlineByUserId: Record<string, boolean> = {};
  for (const conversation of answer.items as ListAnswer<ChatConversation>["items"]) {
    if (Array.isArray(conversation)) continue;
    for (const { userId, online } of conversation.participants) onlineByUserId[userId] = online;
  }
  usePresenceStore.setState(({ online }) => ({ online: { ...online, ...onlineByUserId } }));
  return answer;
});

/** The user's conversations, latest first. */
export const useConversations = () => useQuery(conversationsQuery);

/** Enabled after the first screen has loaded, so that counting unread messages doesn't delay it. */
export const useUnreadCountSetting = create<{ isEnabled: boolean }>()(() => ({ isEnabled: false }));

/** The unread messages of all conversations, archived ones included. 0 while they load. */
export const useUnreadChatCount = (): number =>
  useQuery({
    ...conversationsQuery,
    enabled: useUnreadCountSetting(({ isEnabled }) => isEnabled),
    select: (conversations) => conversations.reduce((sum, { unreadCount }) => sum + unreadCount, 0),
  }).data ?? 0;

/** The latest messages of a conversation, oldest first. */
export const useMessages = (conversationId?: string) =>
  useQueryById(["chat", "messages"], chatHttpSource.listMessages, conversationId);

export const useGetOrCreateDirectConversation = () =>
  useMutation({
    mutationFn: chatHttpSource.getOrCreateDirectConversation,
    onSuccess: () => refreshByKey(CONVERSATIONS_KEY),
  });

export const useSendMessage = () =>
  useMutation({
    // Messages that are sent quickly one after another must arrive in this order.
    mutationFn: (message: OutgoingInput<"chat.sendMessage">) =>
      runInSequence(`chat ${message.conversationId}`, () => chatHttpSource.sendMessage(message)),
    onSuccess: (message) => applyNewMessage(message),
  });

export const useUploadChatAttachment = () =>
  useMutation({
    mutationFn: chatHttpSource.uploadAttachment,
    onSuccess: (message) => applyNewMessage(message),
  });

export const useMarkChatRead = () =>
  useMutation({
    mutationFn: chatHttpSource.markRead,
    onSuccess: (_, { conversationId, messageId }) => applyConversationRead(conversationId, messageId),
  });

export const useDeleteChatMessage = (conversationId: string) =>
  useMutation({
    mutationFn: chatHttpSource.deleteMessage,
    onSuccess: (_, messageId) => applyMessageDeleted(conversationId, messageId),
  });

/** Changes the cached conversation immediately, and changes it back if the server refuses. */
export const useSetConversationArchived = () =>
  useMutation({
    mutationFn: chatHttpSource.setArchived,
    onMutate: ({ conversationId, archived }) => applyArchived(conversationId, archived),
    // Repeated because the list may have been loaded again in between.
    onSuccess: (_, { conversationId, archived }) => applyArchived(conversationId, archived),
    onError: (error, { conversationId, archived }) => {
      showErrorToast(`Could not ${archived ? "archive" : "unarchive"} conversation`, error);
      applyArchived(conversationId, !archived);
      refreshByKey(CONVERSATIONS_KEY);
    },
  });

export const useCreateTaskFromServiceRequest = (conversationId: string) =>
  useMutation({
    mutationFn: chatHttpSource.createTaskFromServiceRequest,
    onSuccess: () => {
      refreshByKey(messagesKey(conversationId));
      refreshAfterChange("tasks");
    },
  });
