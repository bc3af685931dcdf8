import { randomUUID } from "node:crypto";
import type { Desk } from "@server/door/answers";
import type { WholeFirm } from "@server/store/firm";
import { initialsOf } from "@server/store/identifiers";
import type { ConversationRecord, MessageRecord, Progress } from "@server/store/tables/chat";
import type { ChatConversation, ChatMessage } from "@/contract/chat";
import type { ChatMessageStatus } from "@/contract/choices/chat";

export type NewMessage = Pick<MessageRecord, "kind" | "body" | "attachment" | "replyToMessageId">;

/** The direct conversation of two members, who have only one. */
export function directConversation({ clock }: Desk, firm: WholeFirm, userId: string, otherId: string) {
  const known = firm
    .list("conversations", { memberIds: userId })
    .find(({ kind, memberIds }) => kind === "direct" && memberIds.includes(otherId));
  const start: Progress = { delivered: 0, read: 0, archived: false };
  return (
    known ??
    firm.write("conversations", {
      id: randomUUID(),
      kind: "direct",
      memberIds: [userId, otherId],
      progress: { [userId]: start, [otherId]: start },
      messageCount: 0,
      activeAt: clock.now(),
    })
  );
}

/** Stores a message and brings it to every member, the sender's other windows included. */
export function postMessage(
  { clock, live }: Desk,
  firm: WholeFirm,
  conversation: ConversationRecord,
  senderId: string,
  content: NewMessage,
): ChatMessage {
  const number = conversation.messageCount + 1;
  const hadUnread = conversation.progress[senderId].read < conversation.messageCount;
  const progress = Object.entries(conversation.progress).map(([userId, own]): [string, Progress] => {
    if (userId === senderId) return [userId, { ...own, delivered: number, read: number }];
    const delivered = live.isOnline(userId) ? number : own.delivered;
    return [userId, { ...own, delivered, archived: false }];
  });
  const message: MessageRecord = {
    ...content,
    id: randomUUID(),
    conversationId: conversation.id,
    number,
    senderId,
    attachmentId: content.attachment?.id ?? null,
    createdAt: laterThan(conversation.activeAt, clock.now()),
    deletedAt: null,
  };
  const changed: ConversationRecord = {
    ...conversation,
    progress: Object.fromEntries(progress),
    messageCount: number,
    activeAt: message.createdAt,
  };
  firm.together(() => {
    firm.write("messages", message);
    firm.write("conversations", changed);
  });
  const described = describeMessage(firm, changed, message);
  live.tell(changed.memberIds, { type: "message.new", message: described });
  // Whoever answers has read what came before.
  if (hadUnread) tellRead(live, changed, message, senderId);
  return described;
}

/** Messages are told apart by their instant, so no two of a conversation share one. */
const laterThan = (previous: string, now: string) =>
  now > previous ? now : new Date(Date.parse(previous) + 1).toISOString();

/** A member has read up to this message. */
export function markRead(
  { live }: Desk,
  firm: WholeFirm,
  conversation: ConversationRecord,
  userId: string,
  message: MessageRecord,
): void {
  const own = conversation.progress[userId];
  if (message.number <= own.read) return;
  const delivered = Math.max(own.delivered, message.number);
  const changed = withProgress(conversation, userId, { ...own, delivered, read: message.number });
  firm.write("conversations", changed);
  tellRead(live, changed, message, userId);
}

/** A member is back: what was posted meanwhile has now arrived. */
export function deliverMissed({ live }: Desk, firm: WholeFirm, userId: string): void {
  for (const conversation of firm.list("conversations", { memberIds: userId })) {
    const own = conversation.progress[userId];
    const last = own.delivered < conversation.messageCount && lastMessage(firm, conversation);
    if (!last) continue;
    const changed = withProgress(conversation, userId, { ...own, delivered: last.number });
    firm.write("conversations", changed);
    tellProgress(live, changed, last, userId);
  }
}

export function setArchived(
  firm: WholeFirm,
  conversation: ConversationRecord,
  userId: string,
  archived: boolean,
) {
  const own = conversation.progress[userId];
  firm.write("conversations", withProgress(conversation, userId, { ...own, archived }));
}

const withProgress = (conversation: ConversationRecord, userId: string, own: Progress) => ({
  ...conversation,
  progress: { ...conversation.progress, [userId]: own },
});

function tellRead(
  live: Desk["live"],
  conversation: ConversationRecord,
  { id: messageId, number }: MessageRecord,
  userId: string,
): void {
  live.tell(userId, { type: "conversation.read", conversationId: conversation.id, userId, messageId });
  tellProgress(live, conversation, { id: messageId, number }, userId);
}

/** Tells the others how far their messages have come, since this member came up to `message`. */
function tellProgress(
  live: Desk["live"],
  conversation: ConversationRecord,
  message: Pick<MessageRecord, "id" | "number">,
  userId: string,
): void {
  for (const senderId of conversation.memberIds) {
    const status = statusFor(senderId, conversation, message.number);
    if (senderId === userId || status === "sent") continue;
    live.tell(senderId, {
      type: "message.status",
      conversationId: conversation.id,
      upToMessageId: message.id,
      status,
    });
  }
}

/** How far a message has come for its sender: as far as with the last of the other members. */
function statusFor(senderId: string, { progress }: ConversationRecord, number: number): ChatMessageStatus {
  const others = Object.entries(progress).filter(([userId]) => userId !== senderId);
  if (others.every(([, { read }]) => read >= number)) return "read";
  return others.every(([, { delivered }]) => delivered >= number) ? "delivered" : "sent";
}

const lastMessage = (firm: WholeFirm, { id }: ConversationRecord) =>
  firm.find("messages", { conversationId: id });

export function describeMessage(
  firm: WholeFirm,
  conversation: ConversationRecord,
  { number, attachmentId, ...message }: MessageRecord,
): ChatMessage {
  return {
    ...message,
    senderType: "user",
    senderDisplayName: firm.names("staff").get(message.senderId) ?? "",
    task: null,
    editedAt: null,
    status: statusFor(message.senderId, conversation, number),
  };
}

/** A conversation as one of its members sees it. */
export function describeConversation(
  { live }: Desk,
  firm: WholeFirm,
  conversation: ConversationRecord,
  userId: string,
): ChatConversation {
  const { id, kind, memberIds, progress, messageCount } = conversation;
  const participants = memberIds.map((memberId) => {
    const displayName = firm.names("staff").get(memberId) ?? "";
    return {
      userId: memberId,
      type: "user" as const,
      displayName,
      initials: initialsOf(displayName),
      online: live.isOnline(memberId),
    };
  });
  const last = lastMessage(firm, conversation);
  return {
    id,
    kind,
    clientId: null,
    title: participants.find((participant) => participant.userId !== userId)?.displayName ?? "",
    participants,
    lastMessage: last ? describeMessage(firm, conversation, last) : null,
    unreadCount: messageCount - progress[userId].read,
    archived: progress[userId].archived,
  };
}
