import { describeConversations } from "@server/business/chatDescriptions";
import {
  type Conversation,
  contactConversations,
  conversationWith,
  directConversation,
  groupOf,
} from "@server/business/conversations";
import {
  markDelivered,
  markRead,
  messagesIn,
  needMessage,
  postFile,
  postMessage,
} from "@server/business/messages";
import { portalContactsOf } from "@server/business/participants";
import { answers, type PortalRequest } from "@server/door/answers";
import { normalEmail } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import type { portalChatOperations } from "@/contract/portalChat";

/** As whom the contact takes part in the conversations about one of his clients. */
function contactAt({ firm, contact }: PortalRequest, clientId: string): string {
  const { id } = firm.need("clients", clientId);
  const people = portalContactsOf(firm.whole, new Set([id])).get(id) ?? [];
  return people.find(({ email = "" }) => normalEmail(email) === normalEmail(contact.email))!.id;
}

interface Place {
  clientId: string;
  conversationId: string;
}

/** A conversation about this client, with the contact's own id in it. */
function conversationAt(request: PortalRequest, { clientId, conversationId }: Place): [Conversation, string] {
  const ownId = contactAt(request, clientId);
  const conversation = conversationWith(request.firm.whole, conversationId, ownId);
  if (conversation?.record.clientId === clientId) return [conversation, ownId];
  throw new Refusal("not_found", "This conversation isn't among yours any more.");
}

/** Contacts write to those who work for their client, and to nobody else of the staff. */
function needColleague({ firm }: PortalRequest, clientId: string, userId: string): void {
  const { participants } = groupOf(firm.whole, firm.need("clients", clientId));
  if (participants.some(({ id, type }) => id === userId && type === "user")) return;
  throw new Refusal(
    "forbidden",
    "This person doesn't work for you any more. Write to the others in the group.",
  );
}

function conversationToAnswer(request: PortalRequest, place: Place): [Conversation, string] {
  const [conversation, ownId] = conversationAt(request, place);
  if (conversation.record.kind === "direct") {
    const other = conversation.participants.find(({ id }) => id !== ownId);
    needColleague(request, place.clientId, other?.id ?? "");
  }
  return [conversation, ownId];
}

export const portalChat = answers<typeof portalChatOperations>({
  "portalChat.getConversation": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId }) => {
      const ownId = contactAt(request, clientId);
      const { whole } = request.firm;
      const group = groupOf(whole, whole.need("clients", clientId));
      return describeConversations(request, whole, [group], ownId)[0];
    },
  },
  "portalChat.listConversations": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId }) => {
      const ownId = contactAt(request, clientId);
      const { whole } = request.firm;
      const conversations = contactConversations(whole, ownId, whole.need("clients", clientId));
      return { items: describeConversations(request, whole, conversations, ownId) };
    },
  },
  "portalChat.getOrCreateDirect": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId, userId }) => {
      const ownId = contactAt(request, clientId);
      needColleague(request, clientId, userId);
      const { whole } = request.firm;
      const conversation = directConversation(request, whole, [ownId, userId], clientId);
      return describeConversations(request, whole, [conversation], ownId)[0];
    },
  },
  "portalChat.listMessages": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId, conversationId, ...page }) => {
      const [conversation, ownId] = conversationAt(request, { clientId, conversationId });
      const { whole } = request.firm;
      if (!page.before) markDelivered(request, whole, conversation, ownId);
      return messagesIn(whole, conversation, ownId, page);
    },
  },
  "portalChat.sendMessage": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId, conversationId, body = null, taskId, replyToMessageId = null, ...asked }) => {
      const { firm } = request;
      const [conversation, ownId] = conversationToAnswer(request, { clientId, conversationId });
      if (taskId && firm.need("tasks", taskId).clientId !== clientId) {
        throw new Refusal("validation_failed", "This task is another client's.");
      }
      const { requestedServiceId } = asked;
      if (requestedServiceId) firm.need("services", requestedServiceId);
      // The card of a request is that of the task which is made of it.
      if (requestedServiceId && taskId)
        throw new Refusal("validation_failed", "Ask for the service in a message of its own.");
      if (!body?.trim() && !taskId && !requestedServiceId) {
        throw new Refusal("validation_failed", "Write something first.");
      }
      if (replyToMessageId) needMessage(firm.whole, conversation, ownId, replyToMessageId);
      return postMessage(request, firm.whole, conversation, ownId, {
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
    run: (request, { messageId, ...place }) => {
      const [conversation, ownId] = conversationAt(request, place);
      const { whole } = request.firm;
      markRead(request, whole, conversation, ownId, needMessage(whole, conversation, ownId, messageId));
      return {};
    },
  },
  "portalChat.uploadAttachment": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId, conversationId, ...file }) => {
      const [conversation, ownId] = conversationToAnswer(request, { clientId, conversationId });
      return postFile(request, request.firm.whole, conversation, ownId, file);
    },
  },
  "portalChat.getAttachment": {
    right: "portal",
    tabs: ["chat"],
    run: (request, { clientId, id }) => {
      const { whole } = request.firm;
      const message = whole.find("messages", { attachmentId: id });
      if (!message) throw new Refusal("not_found", "This file doesn't exist any more.");
      const place = { clientId, conversationId: message.conversationId };
      const [conversation, ownId] = conversationAt(request, place);
      needMessage(whole, conversation, ownId, message.id);
      return whole.files.need(id);
    },
  },
});
