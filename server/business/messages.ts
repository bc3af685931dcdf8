import { randomUUID } from "node:crypto";
import type { ServerContext } from "@server/api/defineHandlers";
import type { UnrestrictedFirm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { ConversationRecord, MessageProgress, MessageRecord } from "@server/store/tables/chat";
import type { ChatMessage } from "@/contract/chat";
import { KAVLO_SENDER } from "@/contract/constants/chat";
import type { Output, ParsedInput } from "@/contract/registry";
import { describeMessage, lastMessageNumbersReceivedByAll } from "./chatDescriptions";
import {
  type Conversation,
  findOrCreateDirectConversation,
  lastHiddenMessageNumber,
  listStaffConversations,
  participantIds,
  participantProgress,
} from "./conversations";

type MessageContent = Pick<
  MessageRecord,
  "kind" | "body" | "attachment" | "replyToMessageId" | "taskIds" | "requestedServiceId"
>;
export type NewMessage = Pick<MessageContent, "kind"> & Partial<MessageContent>;

/** Stores a message and sends it to all participants, including the sender's other windows. */
export function postMessage(
  { clock, live }: ServerContext,
  firm: UnrestrictedFirm,
  { record, participants }: Conversation,
  senderId: string,
  content: NewMessage,
): ChatMessage {
  const number = record.messageCount + 1;
  const hadUnread = participantProgress(record, senderId).read < record.messageCount;
  // Drop the progress of former participants, so that a message can count as read by all without them.
  const progress = participants.map(({ id }): [string, MessageProgress] => {
    const currentProgress = participantProgress(record, id);
    if (id === senderId) return [id, { ...currentProgress, delivered: number, read: number }];
    return [
      id,
      {
        ...currentProgress,
        delivered: live.isOnline(id) ? number : currentProgress.delivered,
        archived: false,
      },
    ];
  });
  const message: MessageRecord = {
    body: null,
    attachment: null,
    replyToMessageId: null,
    ...content,
    id: randomUUID(),
    conversationId: record.id,
    number,
    senderId,
    attachmentId: content.attachment?.id ?? null,
    createdAt: uniqueTimestamp(record.activeAt, clock.now()),
    deletedAt: null,
  };
  const updatedRecord: ConversationRecord = {
    ...record,
    progress: Object.fromEntries(progress),
    messageCount: number,
    lastMessageId: message.id,
    activeAt: message.createdAt,
  };
  firm.runInTransaction(() => {
    firm.write("messages", message);
    firm.write("conversations", updatedRecord);
  });
  const conversation = { record: updatedRecord, participants };
  const described = describeMessage(firm, conversation, message);
  live.sendEvent(participantIds(conversation), { type: "message.new", message: described });
  // Sending a message marks all earlier ones as read.
  if (hadUnread) sendReadEvent(live, conversation, message, senderId);
  sendMessageStatusEvents(live, firm, { record, participants }, conversation);
  return described;
}

/** Stores a file and posts it as a message. */
export function postFile(
  context: ServerContext,
  firm: UnrestrictedFirm,
  conversation: Conversation,
  senderId: string,
  { kind, durationSeconds = null, ...file }: Omit<ParsedInput<"chat.uploadAttachment">, "conversationId">,
): ChatMessage {
  return firm.runInTransaction(() =>
    postMessage(context, firm, conversation, senderId, {
      kind: kind === "voice" ? "voice" : "attachment",
      attachment: { ...firm.files.save(file), kind, durationSeconds },
    }),
  );
}

/** Messages are told apart by `createdAt`, so it must be unique within a conversation. */
const uniqueTimestamp = (previous: string, now: string) =>
  now > previous ? now : new Date(Date.parse(previous) + 1).toISOString();

export function getVisibleMessageOrThrow(
  firm: UnrestrictedFirm,
  conversation: Conversation,
  readerId: string,
  messageId: string,
): MessageRecord {
  const message = firm.get("messages", messageId);
  const isInConversation = message?.conversationId === conversation.record.id;
  if (isInConversation && message.number > lastHiddenMessageNumber(conversation, readerId)) return message;
  throw new Refusal("not_found", "This message doesn't exist any more.");
}

/** One page of messages, oldest first: the latest ones, or those before the message with the id `before`. */
export function listMessages(
  firm: UnrestrictedFirm,
  conversation: Conversation,
  readerId: string,
  { before, limit }: Pick<ParsedInput<"chat.listMessages">, "before" | "limit">,
): Output<"chat.listMessages"> {
  const { id: conversationId, messageCount } = conversation.record;
  const last = before
    ? getVisibleMessageOrThrow(firm, conversation, readerId, before).number - 1
    : messageCount;
  const lastHidden = lastHiddenMessageNumber(conversation, readerId);
  const first = Math.max(lastHidden + 1, last - limit + 1);
  const messages = firm.list("messages", { conversationId }, [first, last]).toReversed();
  return {
    items: messages.map((message) => describeMessage(firm, conversation, message)),
    hasMore: first > lastHidden + 1,
  };
}

/** Posts a system message from Kavlo to a staff member. */
export function postKavloNotice(
  context: ServerContext,
  firm: UnrestrictedFirm,
  userId: string,
  notice: Pick<NewMessage, "body" | "taskIds">,
): void {
  const conversation = findOrCreateDirectConversation(context, firm, [userId, KAVLO_SENDER.id]);
  postMessage(context, firm, conversation, KAVLO_SENDER.id, { ...notice, kind: "system" });
}

/** Stores a changed message and sends it to all participants. */
export function updateMessage(
  { live }: ServerContext,
  firm: UnrestrictedFirm,
  conversation: Conversation,
  message: MessageRecord,
): void {
  firm.write("messages", message);
  live.sendEvent(participantIds(conversation), {
    type: "message.updated",
    message: describeMessage(firm, conversation, message),
  });
}

/** Marks all messages up to this one as read by a participant. */
export function markRead(
  { live }: ServerContext,
  firm: UnrestrictedFirm,
  conversation: Conversation,
  participantId: string,
  message: MessageRecord,
): void {
  const currentProgress = participantProgress(conversation.record, participantId);
  if (message.number <= currentProgress.read) return;
  const delivered = Math.max(currentProgress.delivered, message.number);
  const changed = saveProgress(firm, conversation, participantId, {
    ...currentProgress,
    delivered,
    read: message.number,
  });
  sendReadEvent(live, changed, message, participantId);
  sendMessageStatusEvents(live, firm, conversation, changed);
}

/** Marks all messages so far as delivered to a participant. */
export function markDelivered(
  { live }: ServerContext,
  firm: UnrestrictedFirm,
  conversation: Conversation,
  participantId: string,
): void {
  const { messageCount } = conversation.record;
  const currentProgress = participantProgress(conversation.record, participantId);
  if (currentProgress.delivered === messageCount) return;
  const changed = saveProgress(firm, conversation, participantId, {
    ...currentProgress,
    delivered: messageCount,
  });
  sendMessageStatusEvents(live, firm, conversation, changed);
}

/** Marks messages as delivered that were posted while a staff member was offline. */
export function markMissedMessagesDelivered(
  context: ServerContext,
  firm: UnrestrictedFirm,
  userId: string,
): void {
  for (const conversation of listStaffConversations(firm, userId))
    markDelivered(context, firm, conversation, userId);
}

function saveProgress(
  firm: UnrestrictedFirm,
  { record, participants }: Conversation,
  participantId: string,
  newProgress: MessageProgress,
): Conversation {
  const progress = { ...record.progress, [participantId]: newProgress };
  return { participants, record: firm.write("conversations", { ...record, progress }) };
}

function sendReadEvent(
  live: ServerContext["live"],
  { record }: Conversation,
  { id: messageId }: MessageRecord,
  userId: string,
): void {
  live.sendEvent(userId, { type: "conversation.read", conversationId: record.id, userId, messageId });
}

/** Sends each participant an event if all others have now received or read their messages. */
function sendMessageStatusEvents(
  live: ServerContext["live"],
  firm: UnrestrictedFirm,
  before: Conversation,
  after: Conversation,
): void {
  const { id: conversationId, messageCount } = before.record;
  for (const senderId of participantIds(after)) {
    const [previousNumbers, currentNumbers] = [
      lastMessageNumbersReceivedByAll(senderId, before),
      lastMessageNumbersReceivedByAll(senderId, after),
    ];
    const sendStatusEvent = (status: "delivered" | "read") => {
      // A new message isn't counted here, because its status was already sent with the message itself.
      const number = Math.min(currentNumbers[status], messageCount);
      if (number <= previousNumbers[status]) return;
      const [{ id: upToMessageId }] = firm.list("messages", { conversationId }, [number, number]);
      live.sendEvent(senderId, { type: "message.status", conversationId, upToMessageId, status });
    };
    if (currentNumbers.delivered > currentNumbers.read) sendStatusEvent("delivered");
    sendStatusEvent("read");
  }
}
