import { useMutation, useQuery } from "@tanstack/react-query";
import { create } from "zustand";
import type { SendingForm } from "@/bridge/channels";
import type { ChatConversation } from "@/contract/chat";
import type { ListAnswer } from "@/contract/heldLists";
import type { PageInput } from "@/contract/registry";
import { tellFailure } from "@/ui/kit/overlays/toastStore";
import {
  applyArchived,
  applyConversationRead,
  applyMessageDeleted,
  applyNewMessage,
  CONVERSATIONS_KEY,
  messagesKey,
} from "./chatCache";
import { callApi } from "./engine/callApi";
import { showChange } from "./engine/liveRefresh";
import { refreshKeys } from "./engine/refresh";
import { inOrder } from "./engine/underWay";
import { useById } from "./engine/useById";
import { wholeList } from "./engine/wholeList";
import { usePresenceStore } from "./presenceStore";

type Sending<Id extends "chat.sendMessage" | "chat.uploadAttachment"> = PageInput<Id> & {
  /** Whether it failed before. It may have got through all the same, and is then the same one. */
  isSentAgain?: boolean;
};

/** In a place of its own: with other words, such as those that were typed meanwhile, it is another message. */
const again = (): SendingForm => ({ place: crypto.randomUUID(), isPressedAgain: true });

export const chatHttpSource = {
  getOrCreateDirectConversation: (userId: string) =>
    callApi("chat.getOrCreateDirectConversation", { userId }),
  /** The latest messages. */
  listMessages: (conversationId: string) => callApi("chat.listMessages", { conversationId }),
  sendMessage: ({ isSentAgain, ...input }: Sending<"chat.sendMessage">) =>
    callApi("chat.sendMessage", input, isSentAgain ? { form: again() } : undefined),
  uploadAttachment: ({ isSentAgain, ...input }: Sending<"chat.uploadAttachment">) =>
    callApi("chat.uploadAttachment", input, isSentAgain ? { form: again() } : undefined),
  getAttachmentFile: (id: string) => callApi("chat.getAttachment", { id }),
  markRead: (input: PageInput<"chat.markRead">) => callApi("chat.markRead", input),
  deleteMessage: (messageId: string) => callApi("chat.deleteMessage", { messageId }),
  createTaskFromServiceRequest: (input: PageInput<"chat.createTaskFromServiceRequest">) =>
    callApi("chat.createTaskFromServiceRequest", input),
  setArchived: (input: PageInput<"chat.setArchived">) => callApi("chat.setArchived", input),
};

const conversationsQuery = wholeList(CONVERSATIONS_KEY, async (held) => {
  const answer = await callApi("chat.listConversations", {}, held);
  // Only here: later the cached list changes with every message, while its flags stay as old as they are.
  const read: Record<string, boolean> = {};
  for (const told of answer.items as ListAnswer<ChatConversation>["items"]) {
    if (Array.isArray(told)) continue;
    for (const { userId, online } of told.participants) read[userId] = online;
  }
  usePresenceStore.setState(({ online }) => ({ online: { ...online, ...read } }));
  return answer;
});

/** The user's conversations, the latest first. */
export const useConversations = () => useQuery(conversationsQuery);

/** Whether unread messages are counted also where no screen shows them: once the first screen stands. */
export const useUnreadCounting = create<{ hasBegun: boolean }>()(() => ({ hasBegun: false }));

/** Of all conversations together, archived ones included; 0 while nothing is known. */
export const useUnreadChatCount = (): number =>
  useQuery({
    ...conversationsQuery,
    enabled: useUnreadCounting(({ hasBegun }) => hasBegun),
    select: (conversations) => conversations.reduce((sum, { unreadCount }) => sum + unreadCount, 0),
  }).data ?? 0;

/** The latest messages of a conversation, the oldest of them first. */
export const useMessages = (conversationId?: string) =>
  useById(["chat", "messages"], chatHttpSource.listMessages, conversationId);

export const useGetOrCreateDirectConversation = () =>
  useMutation({
    mutationFn: chatHttpSource.getOrCreateDirectConversation,
    onSuccess: () => refreshKeys(CONVERSATIONS_KEY),
  });

export const useSendMessage = () =>
  useMutation({
    // Several may be written before the first has arrived, and say nothing in another order.
    mutationFn: (message: Sending<"chat.sendMessage">) =>
      inOrder(`chat ${message.conversationId}`, () => chatHttpSource.sendMessage(message)),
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

/** Shows the change before the server has it, and takes it back if the server refuses. */
export const useSetConversationArchived = () =>
  useMutation({
    mutationFn: chatHttpSource.setArchived,
    onMutate: ({ conversationId, archived }) => applyArchived(conversationId, archived),
    // Once more, over a list that was read in between.
    onSuccess: (_, { conversationId, archived }) => applyArchived(conversationId, archived),
    onError: (error, { conversationId, archived }) => {
      tellFailure(`Could not ${archived ? "archive" : "unarchive"} conversation`, error);
      applyArchived(conversationId, !archived);
      refreshKeys(CONVERSATIONS_KEY);
    },
  });

export const useCreateTaskFromServiceRequest = (conversationId: string) =>
  useMutation({
    mutationFn: chatHttpSource.createTaskFromServiceRequest,
    onSuccess: () => {
      refreshKeys(messagesKey(conversationId));
      showChange("tasks");
    },
  });
