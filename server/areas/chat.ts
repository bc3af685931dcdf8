import { describeConversations, stillThere } from "@server/business/chatDescriptions";
import {
  type Conversation,
  conversationsOf,
  conversationWith,
  directConversation,
  idsOf,
  setArchived,
} from "@server/business/conversations";
import {
  changeMessage,
  markRead,
  messagesIn,
  needMessage,
  postFile,
  postMessage,
} from "@server/business/messages";
import { portalContactsOf } from "@server/business/participants";
import { addTask, clientPeople, needPeople } from "@server/business/tasks";
import { answers, type MemberRequest } from "@server/door/answers";
import { maySignIn } from "@server/door/rights";
import { checkDays } from "@server/store/clock";
import { Refusal } from "@server/store/refusal";
import type { MessageRecord } from "@server/store/tables/chat";
import type { TaskRecord } from "@server/store/tables/tasks";
import type { chatOperations } from "@/contract/chat";
import { KAVLO } from "@/contract/choices/chat";
import { describeTask, tellNewPeople } from "./tasks";

function conversationOf({ firm, caller }: MemberRequest, id: string): Conversation {
  const conversation = conversationWith(firm.whole, id, caller.id);
  if (!conversation) throw new Refusal("not_found", "This conversation isn't among yours any more.");
  return conversation;
}

/** A message by its own id, with the conversation in which the caller reads it. */
function messageOf(request: MemberRequest, id: string): [Conversation, MessageRecord] {
  const firm = request.firm.whole;
  const message = firm.get("messages", id);
  if (!message) throw new Refusal("not_found", "This message doesn't exist any more.");
  return [conversationOf(request, message.conversationId), message];
}

function conversationToAnswer(request: MemberRequest, id: string): Conversation {
  const conversation = conversationOf(request, id);
  if (idsOf(conversation).includes(KAVLO.id))
    throw new Refusal("forbidden", "Kavlo only brings news here, and reads no answers.");
  needReader(request, conversation);
  return conversation;
}

/** Who has left the firm reads nothing more, and a client's contact only while his portal opens. */
function needReader({ firm, caller }: MemberRequest, { record, participants }: Conversation): void {
  const { kind, clientId } = record;
  if (kind !== "direct") return;
  const colleague = participants.find(({ id, type }) => type === "user" && id !== caller.id);
  const member = colleague && firm.whole.get("staff", colleague.id);
  if (colleague && !(member && maySignIn(member)))
    throw new Refusal("forbidden", `${colleague.name} has left the firm and can't read this any more.`);
  const contact = participants.find(({ type }) => type === "contact");
  if (!clientId || !contact) return;
  const readers = portalContactsOf(firm.whole, new Set([clientId])).get(clientId) ?? [];
  if (readers.some(({ id }) => id === contact.id)) return;
  throw new Refusal(
    "forbidden",
    `${contact.name} can't read this any more. Write to the client's group, or send a mail.`,
  );
}

/** A task that the caller sees. A client's people shall learn nothing of other clients. */
function taskToShare({ firm }: MemberRequest, { record }: Conversation, id: string): TaskRecord {
  const task = firm.need("tasks", id);
  if (!record.clientId || task.clientId === record.clientId) return task;
  const client = firm.nameOf("clients", record.clientId);
  throw new Refusal("validation_failed", `Only tasks of ${client} can be shared here.`);
}

export const chat = answers<typeof chatOperations>({
  "chat.listConversations": {
    right: "member",
    run: (request) => {
      const firm = request.firm.whole;
      const { id } = request.caller;
      return { items: describeConversations(request, firm, conversationsOf(firm, id), id) };
    },
  },
  "chat.getOrCreateDirectConversation": {
    right: "member",
    run: (request, { userId }) => {
      const { caller } = request;
      const firm = request.firm.whole;
      if (userId === caller.id) throw new Refusal("validation_failed", "Choose a colleague to talk to.");
      const other = firm.need("staff", userId);
      const conversation = directConversation(request, firm, [caller.id, other.id]);
      return describeConversations(request, firm, [conversation], caller.id)[0];
    },
  },
  "chat.listMessages": {
    right: "member",
    run: (request, { conversationId, ...page }) =>
      messagesIn(request.firm.whole, conversationOf(request, conversationId), request.caller.id, page),
  },
  "chat.sendMessage": {
    right: "member",
    run: (request, { conversationId, body = null, taskId, replyToMessageId = null }) => {
      const firm = request.firm.whole;
      const conversation = conversationToAnswer(request, conversationId);
      const taskIds = taskId ? [taskToShare(request, conversation, taskId).id] : [];
      if (!body?.trim() && taskIds.length === 0)
        throw new Refusal("validation_failed", "Write something first.");
      if (replyToMessageId) needMessage(firm, conversation, request.caller.id, replyToMessageId);
      const message = { kind: "text", body, taskIds, replyToMessageId } as const;
      return postMessage(request, firm, conversation, request.caller.id, message);
    },
  },
  "chat.uploadAttachment": {
    right: "member",
    run: (request, { conversationId, ...file }) => {
      const conversation = conversationToAnswer(request, conversationId);
      return postFile(request, request.firm.whole, conversation, request.caller.id, file);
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
      const firm = request.firm.whole;
      const conversation = conversationOf(request, conversationId);
      const { id } = request.caller;
      markRead(request, firm, conversation, id, needMessage(firm, conversation, id, messageId));
      return {};
    },
  },
  "chat.deleteMessage": {
    right: "member",
    run: (request, { messageId }) => {
      const { caller, clock, live } = request;
      const firm = request.firm.whole;
      const [conversation, message] = messageOf(request, messageId);
      if (message.senderId !== caller.id)
        throw new Refusal("forbidden", "Only who wrote a message can delete it.");
      if (message.deletedAt) return {};
      firm.together(() => {
        if (message.attachmentId) firm.files.drop(message.attachmentId);
        const emptied = { body: null, attachment: null, attachmentId: null, taskIds: [] };
        firm.write("messages", { ...message, ...emptied, deletedAt: clock.now() });
      });
      const { conversationId } = message;
      live.tell(idsOf(conversation), { type: "message.deleted", conversationId, messageId });
      return {};
    },
  },
  "chat.setArchived": {
    right: "member",
    run: (request, { conversationId, archived }) => {
      const { caller, live } = request;
      setArchived(request.firm.whole, conversationOf(request, conversationId), caller.id, archived);
      // His other windows.
      live.tell(caller.id, { type: "data.changed", resource: "chat" });
      return {};
    },
  },
  "chat.createTaskFromServiceRequest": {
    right: "task:create",
    run: (request, { messageId, startDate, targetDate = "", assigneeIds, reviewerIds }) => {
      const { firm } = request;
      checkDays({ startDate, targetDate: targetDate || undefined });
      const [conversation, message] = messageOf(request, messageId);
      const { clientId } = conversation.record;
      const { requestedServiceId: serviceId } = message;
      if (!serviceId || !clientId)
        throw new Refusal("validation_failed", "This message asks for no service.");
      const [made] = stillThere(firm.whole, message.taskIds);
      if (made) {
        const name = firm.nameOf("tasks", made);
        throw new Refusal("conflict", `This request already has its task: ${name}.`);
      }
      return firm.together(() => {
        const task = addTask(firm, {
          clientId,
          serviceId,
          name: firm.need("services", serviceId).name,
          startDate,
          targetDate: targetDate || undefined,
          assigneeIds: needPeople(firm, assigneeIds ?? clientPeople(firm, clientId, "Assignee")),
          reviewerIds: needPeople(firm, reviewerIds ?? clientPeople(firm, clientId, "Auditor")),
        });
        changeMessage(request, firm.whole, conversation, { ...message, taskIds: [task.id] });
        tellNewPeople(request, [task]);
        return describeTask(firm, task);
      });
    },
  },
});
