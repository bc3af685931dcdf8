import { defineHandlers, type StaffRequest } from "@server/api/defineHandlers";
import { canSignIn } from "@server/api/rights";
import { describeConversations, withoutDeletedTasks } from "@server/business/chatDescriptions";
import {
  type Conversation,
  findConversation,
  findOrCreateDirectConversation,
  listStaffConversations,
  participantIds,
  setArchived,
} from "@server/business/conversations";
import {
  getVisibleMessageOrThrow,
  listMessages,
  markRead,
  postFile,
  postMessage,
  updateMessage,
} from "@server/business/messages";
import { listPortalContacts } from "@server/business/participants";
import { addTask, checkActiveMemberIds, listClientStaffIds } from "@server/business/tasks";
import { checkDates } from "@server/store/clock";
import { Refusal } from "@server/store/refusal";
import type { MessageRecord } from "@server/store/tables/chat";
import type { TaskRecord } from "@server/store/tables/tasks";
import type { chatOperations } from "@/contract/chat";
import { KAVLO_SENDER } from "@/contract/constants/chat";
import { describeTask, notifyNewMembers } from "./tasks";

function getConversationOrThrow({ firm, caller }: StaffRequest, id: string): Conversation {
  const conversation = findConversation(firm.unrestricted, id, caller.id);
  if (!conversation) throw new Refusal("not_found", "This conversation isn't visible to you any more.");
  return conversation;
}

/** Refuses messages from conversations in which the caller doesn't take part. */
function getConversationAndMessageOrThrow(request: StaffRequest, id: string): [Conversation, MessageRecord] {
  const firm = request.firm.unrestricted;
  const message = firm.get("messages", id);
  if (!message) throw new Refusal("not_found", "This message doesn't exist any more.");
  return [getConversationOrThrow(request, message.conversationId), message];
}

function getWritableConversationOrThrow(request: StaffRequest, id: string): Conversation {
  const conversation = getConversationOrThrow(request, id);
  if (participantIds(conversation).includes(KAVLO_SENDER.id))
    throw new Refusal("forbidden", "You can't reply here. This conversation only shows notices from Kavlo.");
  checkRecipientCanRead(request, conversation);
  return conversation;
}

/** Refuses messages to a staff member who has left the firm, or to a contact without access to the client's portal. */
function checkRecipientCanRead({ firm, caller }: StaffRequest, { record, participants }: Conversation): void {
  const { kind, clientId } = record;
  if (kind !== "direct") return;
  const colleague = participants.find(({ id, type }) => type === "user" && id !== caller.id);
  const member = colleague && firm.unrestricted.get("staff", colleague.id);
  if (colleague && !(member && canSignIn(member)))
    throw new Refusal("forbidden", `${colleague.name} has left the firm and can't read this any more.`);
  const contact = participants.find(({ type }) => type === "contact");
  if (!clientId || !contact) return;
  const portalContacts = listPortalContacts(firm.unrestricted, new Set([clientId])).get(clientId) ?? [];
  if (portalContacts.some(({ id }) => id === contact.id)) return;
  throw new Refusal(
    "forbidden",
    `${contact.name} can't read this any more. Write to the client's group, or send a mail.`,
  );
}

/** In a client's conversation, only tasks of this client can be shared, because its contacts read the messages too. */
function getShareableTaskOrThrow({ firm }: StaffRequest, { record }: Conversation, id: string): TaskRecord {
  const task = firm.getOrThrow("tasks", id);
  if (!record.clientId || task.clientId === record.clientId) return task;
  const client = firm.nameOf("clients", record.clientId);
  throw new Refusal("validation_failed", `Only tasks of ${client} can be shared here.`);
}

export const chat = defineHandlers<typeof chatOperations>({
  "chat.listConversations": {
    right: "anyStaff",
    run: (request) => {
      const firm = request.firm.unrestricted;
      const { id } = request.caller;
      return { items: describeConversations(request, firm, listStaffConversations(firm, id), id) };
    },
  },
  "chat.getOrCreateDirectConversation": {
    right: "anyStaff",
    run: (request, { userId }) => {
      const { caller } = request;
      const firm = request.firm.unrestricted;
      if (userId === caller.id) throw new Refusal("validation_failed", "Choose a colleague to talk to.");
      const other = firm.getOrThrow("staff", userId);
      const conversation = findOrCreateDirectConversation(request, firm, [caller.id, other.id]);
      return describeConversations(request, firm, [conversation], caller.id)[0];
    },
  },
  "chat.listMessages": {
    right: "anyStaff",
    run: (request, { conversationId, ...page }) =>
      listMessages(
        request.firm.unrestricted,
        getConversationOrThrow(request, conversationId),
        request.caller.id,
        page,
      ),
  },
  "chat.sendMessage": {
    right: "anyStaff",
    run: (request, { conversationId, body = null, taskId, replyToMessageId = null }) => {
      const firm = request.firm.unrestricted;
      const conversation = getWritableConversationOrThrow(request, conversationId);
      const taskIds = taskId ? [getShareableTaskOrThrow(request, conversation, taskId).id] : [];
      if (!body?.trim() && taskIds.length === 0)
        throw new Refusal("validation_failed", "Write something first.");
      if (replyToMessageId) getVisibleMessageOrThrow(firm, conversation, request.caller.id, replyToMessageId);
      const message = { kind: "text", body, taskIds, replyToMessageId } as const;
      return postMessage(request, firm, conversation, request.caller.id, message);
    },
  },
  "chat.uploadAttachment": {
    right: "anyStaff",
    run: (request, { conversationId, ...file }) => {
      const conversation = getWritableConversationOrThrow(request, conversationId);
      return postFile(request, request.firm.unrestricted, conversation, request.caller.id, file);
    },
  },
  "chat.getAttachment": {
    right: "anyStaff",
    run: (request, { id }) => {
      const message = request.firm.find("messages", { attachmentId: id });
      if (!message) throw new Refusal("not_found", "This file doesn't exist any more.");
      getConversationOrThrow(request, message.conversationId);
      return request.firm.files.getOrThrow(id);
    },
  },
  "chat.markRead": {
    right: "anyStaff",
    run: (request, { conversationId, messageId }) => {
      const firm = request.firm.unrestricted;
      const conversation = getConversationOrThrow(request, conversationId);
      const { id } = request.caller;
      markRead(request, firm, conversation, id, getVisibleMessageOrThrow(firm, conversation, id, messageId));
      return {};
    },
  },
  "chat.deleteMessage": {
    right: "anyStaff",
    run: (request, { messageId }) => {
      const { caller, clock, live } = request;
      const firm = request.firm.unrestricted;
      const [conversation, message] = getConversationAndMessageOrThrow(request, messageId);
      if (message.senderId !== caller.id)
        throw new Refusal("forbidden", "Only the sender of a message can delete it.");
      if (message.deletedAt) return {};
      firm.runInTransaction(() => {
        if (message.attachmentId) firm.files.delete(message.attachmentId);
        const emptyContent = { body: null, attachment: null, attachmentId: null, taskIds: [] };
        firm.write("messages", { ...message, ...emptyContent, deletedAt: clock.now() });
      });
      const { conversationId } = message;
      live.sendEvent(participantIds(conversation), { type: "message.deleted", conversationId, messageId });
      return {};
    },
  },
  "chat.setArchived": {
    right: "anyStaff",
    run: (request, { conversationId, archived }) => {
      const { caller, live } = request;
      setArchived(
        request.firm.unrestricted,
        getConversationOrThrow(request, conversationId),
        caller.id,
        archived,
      );
      // Updates the caller's other windows.
      live.sendEvent(caller.id, { type: "data.changed", resource: "chat" });
      return {};
    },
  },
  "chat.createTaskFromServiceRequest": {
    right: "task:create",
    run: (request, { messageId, startDate, targetDate = "", assigneeIds, reviewerIds }) => {
      const { firm } = request;
      checkDates({ startDate, targetDate: targetDate || undefined });
      const [conversation, message] = getConversationAndMessageOrThrow(request, messageId);
      const { clientId } = conversation.record;
      const { requestedServiceId: serviceId } = message;
      if (!serviceId || !clientId)
        throw new Refusal("validation_failed", "This message doesn't request a service.");
      const [existingTaskId] = withoutDeletedTasks(firm.unrestricted, message.taskIds);
      if (existingTaskId) {
        const name = firm.nameOf("tasks", existingTaskId);
        throw new Refusal("conflict", `A task was already created for this request: ${name}.`);
      }
      return firm.runInTransaction(() => {
        const task = addTask(firm, {
          clientId,
          serviceId,
          name: firm.getOrThrow("services", serviceId).name,
          startDate,
          targetDate: targetDate || undefined,
          assigneeIds: checkActiveMemberIds(
            firm,
            assigneeIds ?? listClientStaffIds(firm, clientId, "Assignee"),
          ),
          reviewerIds: checkActiveMemberIds(
            firm,
            reviewerIds ?? listClientStaffIds(firm, clientId, "Auditor"),
          ),
        });
        updateMessage(request, firm.unrestricted, conversation, { ...message, taskIds: [task.id] });
        notifyNewMembers(request, [task]);
        return describeTask(firm, task);
      });
    },
  },
});
