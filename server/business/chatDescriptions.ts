import type { Desk } from "@server/door/answers";
import type { WholeFirm } from "@server/store/firm";
import { initialsOf } from "@server/store/identifiers";
import { remembering } from "@server/store/remembering";
import type { ConversationRecord, MessageRecord } from "@server/store/tables/chat";
import type { ChatConversation, ChatMessage, ChatParticipant, ChatTaskTag } from "@/contract/chat";
import type { ChatMessageStatus } from "@/contract/choices/chat";
import { type Conversation, hiddenUpTo, progressOf } from "./conversations";
import { type Participant, participant } from "./participants";

/** Conversations as one of their participants sees them. */
export function describeConversations(
  { live }: Desk,
  firm: WholeFirm,
  conversations: readonly Conversation[],
  viewerId: string,
): ChatConversation[] {
  const lastIds = new Set(conversations.flatMap(({ record }) => record.lastMessageId ?? []));
  const lastMessages = new Map<string | null, MessageRecord>(
    firm.list("messages", { id: lastIds }).map((message) => [message.id, message]),
  );
  const people = new Map<Participant, ChatParticipant>();
  const shown = (each: Participant) => {
    const known = people.get(each) ?? asShown(each, live.isOnline(each.id));
    people.set(each, known);
    return known;
  };
  return conversations.map((conversation) => {
    const { record, participants } = conversation;
    const { read, archived } = progressOf(record, viewerId);
    const last = lastMessages.get(record.lastMessageId);
    const isSeen = last && last.number > hiddenUpTo(conversation, viewerId);
    const described = describeRead(
      record,
      titleFor(firm, conversation, viewerId),
      isSeen ? JSON.stringify(describeMessage(firm, conversation, last)) : "null",
      ...participants.map(shown),
    );
    const unreadCount = record.messageCount - read;
    return unreadCount === 0 && !archived ? described : asLeft(described, unreadCount, archived);
  });
}

const asShown = remembering(
  ({ id, type, name }: Participant, online: boolean): ChatParticipant => ({
    userId: id,
    type,
    displayName: name,
    initials: initialsOf(name),
    online,
  }),
);

/** A conversation for those who have read all of it: most are the same for every Admin of the firm. */
const describeRead = remembering(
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

/** The same as somebody has left it. */
const asLeft = remembering(
  (conversation: ChatConversation, unreadCount: number, archived: boolean): ChatConversation => ({
    ...conversation,
    unreadCount,
    archived,
  }),
);

function titleFor(firm: WholeFirm, { record, participants }: Conversation, viewerId: string): string {
  const client = firm.names("clients").get(record.clientId ?? "") ?? "";
  if (record.kind === "client_group") return client;
  const other = participants.find(({ id }) => id !== viewerId);
  if (other?.type !== "contact") return other?.name ?? "";
  // Nobody shall take a client's contact for a colleague, nor write to one who was deleted and added anew in his old place.
  const isStillThere =
    firm.get("clientContacts", other.id) ?? firm.get("clientGroupPortalContacts", other.id);
  return `${other.name} (${isStillThere ? client : `formerly ${client}`})`;
}

/** Up to which number somebody's messages have got to all others, and were read by them. */
export function reachOf(
  senderId: string,
  { record: { progress }, participants }: Conversation,
): Record<"delivered" | "read", number> {
  // Only those who were there to get them.
  const others = participants.flatMap(({ id }) => (id === senderId ? [] : (progress[id] ?? [])));
  const reach = (step: "delivered" | "read") => {
    // What was written while nobody else was there hasn't come to anybody when somebody joins.
    const isNewToAll = others.every((other) => other[step] === other.joinedAt);
    return isNewToAll ? 0 : Math.min(...others.map((other) => other[step]));
  };
  return { delivered: reach("delivered"), read: reach("read") };
}

function statusFor(senderId: string, conversation: Conversation, number: number): ChatMessageStatus {
  const { delivered, read } = reachOf(senderId, conversation);
  if (number <= read) return "read";
  return number <= delivered ? "delivered" : "sent";
}

/** What was made of a client's request. Once it is deleted, the request waits for its task again. */
export const stillThere = (firm: WholeFirm, taskIds: readonly string[] = []): readonly string[] =>
  taskIds.filter((id) => firm.get("tasks", id));

export function describeMessage(
  firm: WholeFirm,
  conversation: Conversation,
  { number, attachmentId, taskIds = [], requestedServiceId: serviceId, ...message }: MessageRecord,
): ChatMessage {
  const sender = participant(firm, message.senderId);
  const cards = (serviceId ? stillThere(firm, taskIds) : taskIds).flatMap((id) => cardOf(firm, id));
  const isNews = message.kind === "system";
  return {
    ...message,
    senderType: sender.type,
    senderDisplayName: sender.name,
    task: (!isNews && cards[0]) || null,
    ...(isNews && { tasks: cards }),
    ...(serviceId && { serviceRequest: { serviceId, serviceName: firm.nameOf("services", serviceId) } }),
    editedAt: null,
    status: statusFor(message.senderId, conversation, number),
  };
}

/** A task as it is now. */
function cardOf(firm: WholeFirm, taskId: string): ChatTaskTag[] {
  const task = firm.recall("tasks", taskId);
  if (!task) return [];
  const { id, name, status, clientId, serviceId, targetDate = null } = task;
  const clientName = firm.nameOf("clients", clientId);
  const serviceName = serviceId ? firm.nameOf("services", serviceId) : "";
  return [{ id, name, status, clientName, serviceName, targetDate }];
}
