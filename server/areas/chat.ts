import {
  describeConversation,
  describeMessage,
  directConversation,
  markRead,
  postMessage,
  setArchived,
} from "@server/business/conversations";
import { answers, type MemberRequest } from "@server/door/answers";
import { cursorAfter } from "@server/store/pages";
import { Refusal } from "@server/store/refusal";
import type { ConversationRecord, MessageRecord } from "@server/store/tables/chat";
import type { chatOperations } from "@/contract/chat";

const GONE = "This message doesn't exist any more.";

/** A conversation is there for its members only. */
function conversationOf({ firm, caller }: MemberRequest, id: string): ConversationRecord {
  const conversation = firm.get("conversations", id);
  if (!conversation?.memberIds.includes(caller.id)) {
    throw new Refusal("not_found", "This conversation doesn't exist any more.");
  }
  return conversation;
}

function messageIn({ firm }: MemberRequest, { id }: ConversationRecord, messageId: string): MessageRecord {
  const message = firm.get("messages", messageId);
  if (message?.conversationId !== id) throw new Refusal("not_found", GONE);
  return message;
}

export const chat = answers<Omit<typeof chatOperations, "chat.createTaskFromServiceRequest">>({
  "chat.listConversations": {
    right: "member",
    run: (request) => {
      const { caller } = request;
      const firm = request.firm.whole;
      const conversations = firm.list("conversations", { memberIds: caller.id });
      return {
        items: conversations.map((conversation) =>
          describeConversation(request, firm, conversation, caller.id),
        ),
      };
    },
  },
  "chat.getOrCreateDirectConversation": {
    right: "member",
    run: (request, { userId }) => {
      const { caller } = request;
      const firm = request.firm.whole;
      if (userId === caller.id) throw new Refusal("validation_failed", "Choose a colleague to talk to.");
      const other = firm.need("staff", userId);
      const conversation = directConversation(request, firm, caller.id, other.id);
      return describeConversation(request, firm, conversation, caller.id);
    },
  },
  "chat.listMessages": {
    right: "member",
    run: (request, { conversationId, before, limit }) => {
      const firm = request.firm.whole;
      const conversation = conversationOf(request, conversationId);
      // `before` is the id of the oldest message that the caller has.
      const cursor = before ? cursorAfter("messages", messageIn(request, conversation, before)) : null;
      const { items, hasMore } = firm.page("messages", { limit, cursor }, { conversationId });
      return {
        items: items.reverse().map((message) => describeMessage(firm, conversation, message)),
        hasMore,
      };
    },
  },
  "chat.sendMessage": {
    right: "member",
    run: (request, { conversationId, body = null, taskId, replyToMessageId = null }) => {
      const conversation = conversationOf(request, conversationId);
      if (taskId) throw new Refusal("validation_failed", "Tasks can't be shared in a conversation yet.");
      if (!body?.trim()) throw new Refusal("validation_failed", "Write something first.");
      if (replyToMessageId) messageIn(request, conversation, replyToMessageId);
      return postMessage(request, request.firm.whole, conversation, request.caller.id, {
        kind: "text",
        body,
        attachment: null,
        replyToMessageId,
      });
    },
  },
  "chat.uploadAttachment": {
    right: "member",
    run: (request, { conversationId, kind, durationSeconds = null, ...file }) => {
      const { caller } = request;
      const firm = request.firm.whole;
      const conversation = conversationOf(request, conversationId);
      return postMessage(request, firm, conversation, caller.id, {
        kind: kind === "voice" ? "voice" : "attachment",
        body: null,
        attachment: { ...firm.files.keep(file), kind, durationSeconds },
        replyToMessageId: null,
      });
    },
  },
  "chat.getAttachment": {
    right: "member",
    run: (request, { id }) => {
      const message = request.firm.find("messages", { attachmentId: id });
      if (!message) throw new Refusal("not_found", "This file doesn't exist any more.");
      conversationOf(request, message.conversationId);
      return request.firm.files.need(id);
    },
  },
  "chat.markRead": {
    right: "member",
    run: (request, { conversationId, messageId }) => {
      const conversation = conversationOf(request, conversationId);
      const message = messageIn(request, conversation, messageId);
      markRead(request, request.firm.whole, conversation, request.caller.id, message);
      return {};
    },
  },
  "chat.deleteMessage": {
    right: "member",
    run: (request, { messageId }) => {
      const { caller, clock, live } = request;
      const firm = request.firm.whole;
      const message = firm.get("messages", messageId);
      if (!message) throw new Refusal("not_found", GONE);
      const { id: conversationId, memberIds } = conversationOf(request, message.conversationId);
      if (message.senderId !== caller.id)
        throw new Refusal("forbidden", "Only who wrote a message can delete it.");
      if (message.deletedAt) return {};
      firm.together(() => {
        if (message.attachmentId) firm.files.drop(message.attachmentId);
        const emptied = { body: null, attachment: null, attachmentId: null };
        firm.write("messages", { ...message, ...emptied, deletedAt: clock.now() });
      });
      live.tell(memberIds, { type: "message.deleted", conversationId, messageId });
      return {};
    },
  },
  "chat.setArchived": {
    right: "member",
    run: (request, { conversationId, archived }) => {
      setArchived(request.firm.whole, conversationOf(request, conversationId), request.caller.id, archived);
      return {};
    },
  },
});
