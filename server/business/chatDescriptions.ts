import type { ServerContext } from "@server/api/defineHandlers";
import type { UnrestrictedFirm } from "@server/store/firm";
import { initialsOf } from "@server/store/identifiers";
import { memoize } from "@server/store/memoize";
import type { ConversationRecord, MessageRecord } from "@server/store/tables/chat";
import type { ChatConversation, ChatMessage, ChatParticipant, ChatTaskTag } from "@/contract/chat";
import type { ChatMessageStatus } from "@/contract/constants/chat";
import { type Conversation, lastHiddenMessageNumber, participantProgress } from "./conversations";
import { findParticipant, type Participant } from "./participants";

/** Describes conversations as the participant `viewerId` sees them. */
export function describeConversations(
  { live }: ServerContext,
  firm: UnrestrictedFirm,
  conversations: readonly Conversation[],
  viewerId: string,
): ChatConversation[] {
  const lastIds = new Set(conversations.flatMap(({ record }) => record.lastMessageId ?? []));
  const lastMessages = new Map<string | null, MessageRecord>(
    firm.list("messages", { id: lastIds }).map((message) => [message.id, message]),
  );
  const describedParticipants = new Map<Participant, ChatParticipant>();
  const describeParticipant = (each: Participant) => {
    const known = describedParticipants.get(each) ?? toChatParticipant(each, live.isOnline(each.id));
    describedParticipants.set(each, known);
    return known;
  };
  return conversations.map((conversation) => {
    const { record, participants } = conversation;
    const { read, archived } = participantProgress(record, viewerId);
    const lastMessage = lastMessages.get(record.lastMessageId);
    const isSeen = lastMessage && lastMessage.number > lastHiddenMessageNumber(conversation, viewerId);
    const described = describeFullyReadConversation(
      record,
      conversationTitle(firm, conversation, viewerId),
      isSeen ? JSON.stringify(describeMessage(firm, conversation, lastMessage)) : "null",
      ...participants.map(describeParticipant),
    );
    const unreadCount = record.messageCount - read;
    return unreadCount === 0 && !archived ? described : withViewerState(described, unreadCount, archived);
  });
}

const toChatParticipant = memoize(
  ({ id, type, name }: Participant, online: boolean): ChatParticipant => ({
    userId: id,
    type,
    displayName: name,
    initials: initialsOf(name),
    online,
  }),
);

/** A conversation without unread messages. Cached, because it is the same for nearly every Admin of the firm. */
const describeFullyReadConversation = memoize(
  (
    { id, kind, clientId }: ConversationRecord,
    title: string,
    lastMessage: string,
    ...participants: ChatParticipant[]
  ): ChatConversation => ({
    id,
    kind,
    clientId,
    title,
    participants,
    lastMessage: JSON.parse(lastMessage),
    unreadCount: 0,
    archived: false,
  }),
);

const withViewerState = memoize(
  (conversation: ChatConversation, unreadCount: number, archived: boolean): ChatConversation => ({
    ...conversation,
    unreadCount,
    archived,
  }),
);

function conversationTitle(
  firm: UnrestrictedFirm,
  { record, participants }: Conversation,
  viewerId: string,
): string {
  const client = firm.namesById("clients").get(record.clientId ?? "") ?? "";
  if (record.kind === "client_group") return client;
  const other = participants.find(({ id }) => id !== viewerId);
  if (other?.type !== "contact") return other?.name ?? "";
  // The client's name marks a contact, so that nobody takes them for a colleague. "formerly" marks a deleted contact.
  const existingContact =
    firm.get("clientContacts", other.id) ?? firm.get("clientGroupPortalContacts", other.id);
  return `${other.name} (${existingContact ? client : `formerly ${client}`})`;
}

/**
 * Up to which message number all participants except the sender have received (`delivered`) and read a conversation.
 */
export function lastMessageNumbersReceivedByAll(
  senderId: string,
  { record: { progress }, participants }: Conversation,
): Record<"delivered" | "read", number> {
  // Participants without progress joined after the last message.
  const others = participants.flatMap(({ id }) => (id === senderId ? [] : (progress[id] ?? [])));
  const lowestNumber = (step: "delivered" | "read") => {
    // Both values start at `joinedAt`. If no other participant has got further, nobody has received a message yet.
    const hasNobodyProgressed = others.every((other) => other[step] === other.joinedAt);
    return hasNobodyProgressed ? 0 : Math.min(...others.map((other) => other[step]));
  };
  return { delivered: lowestNumber("delivered"), read: lowestNumber("read") };
}

function messageStatus(senderId: string, conversation: Conversation, number: number): ChatMessageStatus {
  const { delivered, read } = lastMessageNumbersReceivedByAll(senderId, conversation);
  if (number <= read) return "read";
  return number <= delivered ? "delivered" : "sent";
}

/** Leaves out deleted tasks. A client's service request is open again once its task was deleted. */
export const withoutDeletedTasks = (
  firm: UnrestrictedFirm,
  taskIds: readonly string[] = [],
): readonly string[] => taskIds.filter((id) => firm.get("tasks", id));

export function describeMessage(
  firm: UnrestrictedFirm,
  conversation: Conversation,
  { number, attachmentId, taskIds = [], requestedServiceId: serviceId, ...message }: MessageRecord,
): ChatMessage {
  const sender = findParticipant(firm, message.senderId);
  const taskTags = (serviceId ? withoutDeletedTasks(firm, taskIds) : taskIds).flatMap((id) =>
    findTaskCard(firm, id),
  );
  const isSystemMessage = message.kind === "system";
  return {
    ...message,
    senderType: sender.type,
    senderDisplayName: sender.name,
    task: (!isSystemMessage && taskTags[0]) || null,
    ...(isSystemMessage && { tasks: taskTags }),
    ...(serviceId && { serviceRequest: { serviceId, serviceName: firm.nameOf("services", serviceId) } }),
    editedAt: null,
    status: messageStatus(message.senderId, conversation, number),
  };
}

/** Returns the card that chat shows for a task, even for a deleted one. The list is empty if there is no such task. */
function findTaskCard(firm: UnrestrictedFirm, taskId: string): ChatTaskTag[] {
  const task = firm.getIncludingDeleted("tasks", taskId);
  if (!task) return [];
  const { id, name, status, clientId, serviceId, targetDate = null } = task;
  const clientName = firm.nameOf("clients", clientId);
  const serviceName = serviceId ? firm.nameOf("services", serviceId) : "";
  return [{ id, name, status, clientName, serviceName, targetDate }];
}
