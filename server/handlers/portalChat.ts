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
 * A person may be a contact of several clients, with a different id for each. Returns the id with which they take part
 * in the conversations about this client.
 */
function findContactIdForClient({ firm, contact }: PortalRequest, clientId: string): string {
  const { id } = firm.getOrThrow("clients", clientId);
  const contacts = listPortalContacts(firm.unrestricted, new Set([id])).get(id) ?? [];
  return contacts.find(({ email = "" }) => normalizeEmail(email) === normalizeEmail(contact.email))!.id;
}

interface ConversationIds {
  clientId: string;
  conversationId: string;
}

/** Returns a conversation about this client, and the id with which the contact takes part in it. */
function getConversationOrThrow(
  request: PortalRequest,
  { clientId, conversationId }: ConversationIds,
): [conversation: Conversation, contactId: string] {
  const contactId = findContactIdForClient(request, clientId);
  const conversation = findConversation(request.firm.unrestricted, conversationId, contactId);
  if (conversation?.record.clientId === clientId) return [conversation, contactId];
  throw new Refusal("not_found", "This conversation isn't visible to you any more.");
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

function getWritableConversationOrThrow(
  request: PortalRequest,
  ids: ConversationIds,
): [conversation: Conversation, contactId: string] {
  const [conversation, contactId] = getConversationOrThrow(request, ids);
  if (conversation.record.kind === "direct") {
    const otherParticipant = conversation.participants.find(({ id }) => id !== contactId);
    checkWorksForClient(request, ids.clientId, otherParticipant?.id ?? "");
  }
  return [conversation, contactId];
}

export const portalChat = defineHandlers<typeof portalChatOperations>({
  "portalChat.getConversation": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId }) => {
      const contactId = findContactIdForClient(request, clientId);
      const { unrestricted } = request.firm;
      const group = findClientGroup(unrestricted, unrestricted.getOrThrow("clients", clientId));
      return describeConversations(request, unrestricted, [group], contactId)[0];
    },
  },
  "portalChat.listConversations": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId }) => {
      const contactId = findContactIdForClient(request, clientId);
      const { unrestricted } = request.firm;
      const conversations = listContactConversations(
        unrestricted,
        contactId,
        unrestricted.getOrThrow("clients", clientId),
      );
      return { items: describeConversations(request, unrestricted, conversations, contactId) };
    },
  },
  "portalChat.getOrCreateDirect": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId, userId }) => {
      const contactId = findContactIdForClient(request, clientId);
      checkWorksForClient(request, clientId, userId);
      const { unrestricted } = request.firm;
      const conversation = findOrCreateDirectConversation(
        request,
        unrestricted,
        [contactId, userId],
        clientId,
      );
      return describeConversations(request, unrestricted, [conversation], contactId)[0];
    },
  },
  "portalChat.listMessages": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId, conversationId, ...page }) => {
      const [conversation, contactId] = getConversationOrThrow(request, { clientId, conversationId });
      const { unrestricted } = request.firm;
      if (!page.before) markDelivered(request, unrestricted, conversation, contactId);
      return listMessages(unrestricted, conversation, contactId, page);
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
      const [conversation, contactId] = getWritableConversationOrThrow(request, { clientId, conversationId });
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
        getVisibleMessageOrThrow(firm.unrestricted, conversation, contactId, replyToMessageId);
      return postMessage(request, firm.unrestricted, conversation, contactId, {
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
      const [conversation, contactId] = getConversationOrThrow(request, ids);
      const { unrestricted } = request.firm;
      markRead(
        request,
        unrestricted,
        conversation,
        contactId,
        getVisibleMessageOrThrow(unrestricted, conversation, contactId, messageId),
      );
      return {};
    },
  },
  "portalChat.uploadAttachment": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId, conversationId, ...file }) => {
      const [conversation, contactId] = getWritableConversationOrThrow(request, { clientId, conversationId });
      return postFile(request, request.firm.unrestricted, conversation, contactId, file);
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
      const [conversation, contactId] = getConversationOrThrow(request, ids);
      getVisibleMessageOrThrow(unrestricted, conversation, contactId, message.id);
      return unrestricted.files.getOrThrow(id);
    },
  },
});
