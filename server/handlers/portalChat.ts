import { defineHandlers, type PortalRequest } from "@server/api/defineHandlers";
import { describeConversations } from "@server/business/chatDescriptions";
import {
  type Conversation,
  findClientGroup,
  findConversation,
  findOrCreateDirectConversation,
  listContactConversations,
} from "@server/business/conversations";
import {
  getVisibleMessageOrThrow,
  listMessages,
  markDelivered,
  markRead,
  postFile,
  postMessage,
} from "@server/business/messages";
import { listPortalContacts } from "@server/business/participants";
import { normalizeEmail } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import type { portalChatOperations } from "@/contract/portalChat";

/**
 * A person may be a contact of several clients, with a different id for each. Returns the id with which they take part in
 * the conversations about this client.
 */
function findOwnContactId({ firm, contact }: PortalRequest, clientId: string): string {
  const { id } = firm.getOrThrow("clients", clientId);
  const contacts = listPortalContacts(firm.unrestricted, new Set([id])).get(id) ?? [];
  return contacts.find(({ email = "" }) => normalizeEmail(email) === normalizeEmail(contact.email))!.id;
}

interface ConversationIds {
  clientId: string;
  conversationId: string;
}

/** Returns a conversation about this client, and the contact's own id in it. */
function getConversationOrThrow(
  request: PortalRequest,
  { clientId, conversationId }: ConversationIds,
): [Conversation, string] {
  const ownId = findOwnContactId(request, clientId);
  const conversation = findConversation(request.firm.unrestricted, conversationId, ownId);
  if (conversation?.record.clientId === clientId) return [conversation, ownId];
  throw new Refusal("not_found", "This conversation isn't among yours any more.");
}

/** Contacts can only write to staff members who work for their client. */
function checkWorksForClient({ firm }: PortalRequest, clientId: string, userId: string): void {
  const { participants } = findClientGroup(firm.unrestricted, firm.getOrThrow("clients", clientId));
  if (participants.some(({ id, type }) => id === userId && type === "user")) return;
  throw new Refusal(
    "forbidden",
    "This person doesn't work for you any more. Write to the others in the group.",
  );
}

function getConversationToAnswerOrThrow(
  request: PortalRequest,
  ids: ConversationIds,
): [Conversation, string] {
  const [conversation, ownId] = getConversationOrThrow(request, ids);
  if (conversation.record.kind === "direct") {
    const otherParticipant = conversation.participants.find(({ id }) => id !== ownId);
    checkWorksForClient(request, ids.clientId, otherParticipant?.id ?? "");
  }
  return [conversation, ownId];
}

export const portalChat = defineHandlers<typeof portalChatOperations>({
  "portalChat.getConversation": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId }) => {
      const ownId = findOwnContactId(request, clientId);
      const { unrestricted } = request.firm;
      const group = findClientGroup(unrestricted, unrestricted.getOrThrow("clients", clientId));
      return describeConversations(request, unrestricted, [group], ownId)[0];
    },
  },
  "portalChat.listConversations": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId }) => {
      const ownId = findOwnContactId(request, clientId);
      const { unrestricted } = request.firm;
      const conversations = listContactConversations(
        unrestricted,
        ownId,
        unrestricted.getOrThrow("clients", clientId),
      );
      return { items: describeConversations(request, unrestricted, conversations, ownId) };
    },
  },
  "portalChat.getOrCreateDirect": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId, userId }) => {
      const ownId = findOwnContactId(request, clientId);
      checkWorksForClient(request, clientId, userId);
      const { unrestricted } = request.firm;
      const conversation = findOrCreateDirectConversation(request, unrestricted, [ownId, userId], clientId);
      return describeConversations(request, unrestricted, [conversation], ownId)[0];
    },
  },
  "portalChat.listMessages": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId, conversationId, ...page }) => {
      const [conversation, ownId] = getConversationOrThrow(request, { clientId, conversationId });
      const { unrestricted } = request.firm;
      if (!page.before) markDelivered(request, unrestricted, conversation, ownId);
      return listMessages(unrestricted, conversation, ownId, page);
    },
  },
  "portalChat.sendMessage": {
    right: "portal",
    tabs: ["chat"],
    run: (
      request,
      { clientId, conversationId, body = null, taskId, replyToMessageId = null, ...options },
    ) => {
      const { firm } = request;
      const [conversation, ownId] = getConversationToAnswerOrThrow(request, { clientId, conversationId });
      if (taskId && firm.getOrThrow("tasks", taskId).clientId !== clientId) {
        throw new Refusal("validation_failed", "This task belongs to another client.");
      }
      const { requestedServiceId } = options;
      if (requestedServiceId) firm.getOrThrow("services", requestedServiceId);
      // A message shows only one task, and a service request later shows the task that is created from it.
      if (requestedServiceId && taskId)
        throw new Refusal("validation_failed", "Request the service in a separate message.");
      if (!body?.trim() && !taskId && !requestedServiceId) {
        throw new Refusal("validation_failed", "Write something first.");
      }
      if (replyToMessageId)
        getVisibleMessageOrThrow(firm.unrestricted, conversation, ownId, replyToMessageId);
      return postMessage(request, firm.unrestricted, conversation, ownId, {
        kind: "text",
        body,
        taskIds: taskId ? [taskId] : [],
        replyToMessageId,
        requestedServiceId,
      });
    },
  },
  "portalChat.markRead": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { messageId, ...ids }) => {
      const [conversation, ownId] = getConversationOrThrow(request, ids);
      const { unrestricted } = request.firm;
      markRead(
        request,
        unrestricted,
        conversation,
        ownId,
        getVisibleMessageOrThrow(unrestricted, conversation, ownId, messageId),
      );
      return {};
    },
  },
  "portalChat.uploadAttachment": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId, conversationId, ...file }) => {
      const [conversation, ownId] = getConversationToAnswerOrThrow(request, { clientId, conversationId });
      return postFile(request, request.firm.unrestricted, conversation, ownId, file);
    },
  },
  "portalChat.getAttachment": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId, id }) => {
      const { unrestricted } = request.firm;
      const message = unrestricted.find("messages", { attachmentId: id });
      if (!message) throw new Refusal("not_found", "This file doesn't exist any more.");
      const ids = { clientId, conversationId: message.conversationId };
      const [conversation, ownId] = getConversationOrThrow(request, ids);
      getVisibleMessageOrThrow(unrestricted, conversation, ownId, message.id);
      return unrestricted.files.getOrThrow(id);
    },
  },
});
