import { randomUUID } from "node:crypto";
import type { Desk } from "@server/door/answers";
import type { WholeFirm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { ConversationRecord, MessageRecord, Progress } from "@server/store/tables/chat";
import type { ChatMessage } from "@/contract/chat";
import { KAVLO } from "@/contract/choices/chat";
import type { Output, ParsedInput } from "@/contract/registry";
import { describeMessage, reachOf } from "./chatDescriptions";
import {
  type Conversation,
  conversationsOf,
  directConversation,
  hiddenUpTo,
  idsOf,
  progressOf,
} from "./conversations";

type Content = Pick<
  MessageRecord,
  "kind" | "body" | "attachment" | "replyToMessageId" | "taskIds" | "requestedServiceId"
>;
export type NewMessage = Pick<Content, "kind"> & Partial<Content>;

/** Stores a message and brings it to all who take part, the sender's other windows included. */
export function postMessage(
  { clock, live }: Desk,
  firm: WholeFirm,
  { record, participants }: Conversation,
  senderId: string,
  content: NewMessage,
): ChatMessage {
  const number = record.messageCount + 1;
  const hadUnread = progressOf(record, senderId).read < record.messageCount;
  // Who has left is left out: nobody waits for him to read it.
  const progress = participants.map(({ id }): [string, Progress] => {
    const own = progressOf(record, id);
    if (id === senderId) return [id, { ...own, delivered: number, read: number }];
    return [id, { ...own, delivered: live.isOnline(id) ? number : own.delivered, archived: false }];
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
    createdAt: laterThan(record.activeAt, clock.now()),
    deletedAt: null,
  };
  const changed: ConversationRecord = {
    ...record,
    progress: Object.fromEntries(progress),
    messageCount: number,
    lastMessageId: message.id,
    activeAt: message.createdAt,
  };
  firm.together(() => {
    firm.write("messages", message);
    firm.write("conversations", changed);
  });
  const conversation = { record: changed, participants };
  const described = describeMessage(firm, conversation, message);
  live.tell(idsOf(conversation), { type: "message.new", message: described });
  // Whoever answers has read what came before.
  if (hadUnread) tellRead(live, conversation, message, senderId);
  tellReach(live, firm, { record, participants }, conversation);
  return described;
}

/** Keeps a file that somebody shares, and posts it. */
export function postFile(
  desk: Desk,
  firm: WholeFirm,
  conversation: Conversation,
  senderId: string,
  { kind, durationSeconds = null, ...file }: Omit<ParsedInput<"chat.uploadAttachment">, "conversationId">,
): ChatMessage {
  return firm.together(() =>
    postMessage(desk, firm, conversation, senderId, {
      kind: kind === "voice" ? "voice" : "attachment",
      attachment: { ...firm.files.keep(file), kind, durationSeconds },
    }),
  );
}

/** Messages are told apart by their instant, so no two of a conversation share one. */
const laterThan = (previous: string, now: string) =>
  now > previous ? now : new Date(Date.parse(previous) + 1).toISOString();

/** A message that somebody reads in a conversation. */
export function needMessage(
  firm: WholeFirm,
  conversation: Conversation,
  readerId: string,
  messageId: string,
): MessageRecord {
  const message = firm.get("messages", messageId);
  const isHere = message?.conversationId === conversation.record.id;
  if (isHere && message.number > hiddenUpTo(conversation, readerId)) return message;
  throw new Refusal("not_found", "This message doesn't exist any more.");
}

/** Some of a conversation's messages, the oldest first: the latest, or those before one that the reader has. */
export function messagesIn(
  firm: WholeFirm,
  conversation: Conversation,
  readerId: string,
  { before, limit }: Pick<ParsedInput<"chat.listMessages">, "before" | "limit">,
): Output<"chat.listMessages"> {
  const { id: conversationId, messageCount } = conversation.record;
  const last = before ? needMessage(firm, conversation, readerId, before).number - 1 : messageCount;
  const hidden = hiddenUpTo(conversation, readerId);
  const first = Math.max(hidden + 1, last - limit + 1);
  const messages = firm.list("messages", { conversationId }, [first, last]).toReversed();
  return {
    items: messages.map((message) => describeMessage(firm, conversation, message)),
    hasMore: first > hidden + 1,
  };
}

/** Brings news from Kavlo itself to a member of the staff. */
export function tellFromKavlo(
  desk: Desk,
  firm: WholeFirm,
  userId: string,
  news: Pick<NewMessage, "body" | "taskIds">,
): void {
  const conversation = directConversation(desk, firm, [userId, KAVLO.id]);
  postMessage(desk, firm, conversation, KAVLO.id, { ...news, kind: "system" });
}

/** Tells all who take part that a message has changed where it stands. */
export function changeMessage(
  { live }: Desk,
  firm: WholeFirm,
  conversation: Conversation,
  message: MessageRecord,
): void {
  firm.write("messages", message);
  live.tell(idsOf(conversation), {
    type: "message.updated",
    message: describeMessage(firm, conversation, message),
  });
}

/** Somebody has read up to this message. */
export function markRead(
  { live }: Desk,
  firm: WholeFirm,
  conversation: Conversation,
  participantId: string,
  message: MessageRecord,
): void {
  const own = progressOf(conversation.record, participantId);
  if (message.number <= own.read) return;
  const delivered = Math.max(own.delivered, message.number);
  const changed = advance(firm, conversation, participantId, { ...own, delivered, read: message.number });
  tellRead(live, changed, message, participantId);
  tellReach(live, firm, conversation, changed);
}

/** What was posted up to now has reached somebody. */
export function markDelivered(
  { live }: Desk,
  firm: WholeFirm,
  conversation: Conversation,
  participantId: string,
): void {
  const { messageCount } = conversation.record;
  const own = progressOf(conversation.record, participantId);
  if (own.delivered === messageCount) return;
  const changed = advance(firm, conversation, participantId, { ...own, delivered: messageCount });
  tellReach(live, firm, conversation, changed);
}

/** A member of the staff is back: what was posted meanwhile has now arrived. */
export function deliverMissed(desk: Desk, firm: WholeFirm, userId: string): void {
  for (const conversation of conversationsOf(firm, userId)) markDelivered(desk, firm, conversation, userId);
}

function advance(
  firm: WholeFirm,
  { record, participants }: Conversation,
  participantId: string,
  own: Progress,
): Conversation {
  const progress = { ...record.progress, [participantId]: own };
  return { participants, record: firm.write("conversations", { ...record, progress }) };
}

function tellRead(
  live: Desk["live"],
  { record }: Conversation,
  { id: messageId }: MessageRecord,
  userId: string,
): void {
  live.tell(userId, { type: "conversation.read", conversationId: record.id, userId, messageId });
}

/** Tells everybody whose messages have come further: as far as with the slowest of the others. */
function tellReach(live: Desk["live"], firm: WholeFirm, before: Conversation, after: Conversation): void {
  const { id: conversationId, messageCount } = before.record;
  for (const senderId of idsOf(after)) {
    const [was, is] = [reachOf(senderId, before), reachOf(senderId, after)];
    const tell = (status: "delivered" | "read") => {
      // How far a new message has come is told with itself.
      const number = Math.min(is[status], messageCount);
      if (number <= was[status]) return;
      const [{ id: upToMessageId }] = firm.list("messages", { conversationId }, [number, number]);
      live.tell(senderId, { type: "message.status", conversationId, upToMessageId, status });
    };
    if (is.delivered > is.read) tell("delivered");
    tell("read");
  }
}
