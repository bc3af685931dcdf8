import { randomUUID } from "node:crypto";
import type { Desk } from "@server/door/answers";
import type { WholeFirm } from "@server/store/firm";
import { remembering } from "@server/store/remembering";
import type { RecordOf } from "@server/store/tables";
import type { ConversationRecord, Progress } from "@server/store/tables/chat";
import { clientsOf, type Participant, participant, participantsOf, toLookFor } from "./participants";

/** A conversation with who takes part in it today. */
export interface Conversation {
  record: ConversationRecord;
  participants: readonly Participant[];
}

export const idsOf = ({ participants }: Conversation): string[] => participants.map(({ id }) => id);

/** How far somebody has come. Whoever has joined since the last message missed none. */
export const progressOf = ({ progress, messageCount }: ConversationRecord, id: string): Progress =>
  progress[id] ?? {
    delivered: messageCount,
    read: messageCount,
    joinedAt: messageCount,
    archived: false,
  };

/**
 * The last message that somebody doesn't see, by number. The staff see all that was ever written, a client's contact only
 * what was since he joined.
 */
export const hiddenUpTo = ({ record, participants }: Conversation, readerId: string): number => {
  const isContact = participants.some(({ id, type }) => id === readerId && type === "contact");
  return (isContact && progressOf(record, readerId).joinedAt) || 0;
};

const direct = (firm: WholeFirm, record: ConversationRecord): Conversation => ({
  record,
  participants: record.memberIds.map((id) => participant(firm, id)),
});

function groupsOf(firm: WholeFirm, clients: readonly RecordOf<"clients">[]): Conversation[] {
  const participants = participantsOf(firm, clients);
  const kept = firm.list("conversations", { id: toLookFor(clients) });
  const begun = new Map(kept.map((record) => [record.id, record]));
  return clients.map((client) => ({
    record: begun.get(client.id) ?? quietGroup(client),
    participants: participants.get(client.id) ?? [],
  }));
}

/** One in which nobody has done anything yet. */
const quietGroup = remembering(
  ({ id }: RecordOf<"clients">): ConversationRecord => ({
    id,
    kind: "client_group",
    clientId: id,
    memberIds: [],
    progress: {},
    messageCount: 0,
    lastMessageId: null,
    activeAt: "",
  }),
);

export const groupOf = (firm: WholeFirm, client: RecordOf<"clients">): Conversation =>
  groupsOf(firm, [client])[0];

/** Those that a client's contact has about him: his group first, then whom he wrote to alone. */
export const contactConversations = (
  firm: WholeFirm,
  contactId: string,
  client: RecordOf<"clients">,
): Conversation[] => [
  groupOf(firm, client),
  ...firm
    .list("conversations", { memberIds: contactId, clientId: client.id })
    .map((record) => direct(firm, record)),
];

/** All in which a member of the staff takes part: the latest first, then the groups in which nobody has said anything yet. */
export function conversationsOf(firm: WholeFirm, userId: string): Conversation[] {
  const own = firm.list("conversations", { memberIds: userId }).map((record) => direct(firm, record));
  return [...own, ...groupsOf(firm, clientsOf(firm, userId))].sort(
    ({ record: one }, { record: other }) =>
      Number(one.activeAt < other.activeAt) - Number(one.activeAt > other.activeAt),
  );
}

/** A conversation is there for those who take part in it, and for nobody else. */
export function conversationWith(
  firm: WholeFirm,
  conversationId: string,
  participantId: string,
): Conversation | undefined {
  const client = firm.get("clients", conversationId);
  const record = client ? undefined : firm.get("conversations", conversationId);
  const conversation = client ? groupOf(firm, client) : record && direct(firm, record);
  return conversation?.participants.some(({ id }) => id === participantId) ? conversation : undefined;
}

/** The conversation of two, who have only one. One with a client's contact is about that client. */
export function directConversation(
  { clock }: Desk,
  firm: WholeFirm,
  [oneId, otherId]: readonly [string, string],
  clientId: string | null = null,
): Conversation {
  const known = firm
    .list("conversations", { memberIds: oneId })
    .find((record) => record.memberIds.includes(otherId) && record.clientId === clientId);
  const record: ConversationRecord = known ?? {
    id: randomUUID(),
    kind: "direct",
    clientId,
    memberIds: [oneId, otherId],
    progress: {},
    messageCount: 0,
    lastMessageId: null,
    activeAt: clock.now(),
  };
  return direct(firm, known ?? firm.write("conversations", record));
}

export function setArchived(
  firm: WholeFirm,
  { record }: Conversation,
  userId: string,
  archived: boolean,
): void {
  const progress = { ...record.progress, [userId]: { ...progressOf(record, userId), archived } };
  firm.write("conversations", { ...record, progress });
}
