import { randomUUID } from "node:crypto";
import type { ServerContext } from "@server/api/defineHandlers";
import type { UnrestrictedFirm } from "@server/store/firm";
import { memoize } from "@server/store/memoize";
import type { RecordOf } from "@server/store/tables";
import type { ConversationRecord, MessageProgress } from "@server/store/tables/chat";
import {
  clientIdFilter,
  findParticipant,
  listChatClients,
  listGroupParticipants,
  type Participant,
} from "./participants";

/** A conversation with its current participants. */
export interface Conversation {
  record: ConversationRecord;
  participants: readonly Participant[];
}

export const participantIds = ({ participants }: Conversation): string[] => participants.map(({ id }) => id);

/**
 * How far a participant has received and read a conversation. Participants without stored progress joined after the
 * last message, so they have nothing unread.
 */
export const participantProgress = (
  { progress, messageCount }: ConversationRecord,
  id: string,
): MessageProgress =>
  progress[id] ?? {
    delivered: messageCount,
    read: messageCount,
    joinedAt: messageCount,
    archived: false,
  };

/**
 * The number of the last message that a participant may not see, or 0. The staff see all messages, a client's contact
 * only those since joining.
 */
export const lastHiddenMessageNumber = ({ record, participants }: Conversation, readerId: string): number => {
  const isContact = participants.some(({ id, type }) => id === readerId && type === "contact");
  return (isContact && participantProgress(record, readerId).joinedAt) || 0;
};

const describeDirectConversation = (firm: UnrestrictedFirm, record: ConversationRecord): Conversation => ({
  record,
  participants: record.memberIds.map((id) => findParticipant(firm, id)),
});

function listClientGroups(firm: UnrestrictedFirm, clients: readonly RecordOf<"clients">[]): Conversation[] {
  const participants = listGroupParticipants(firm, clients);
  const storedGroups = firm.list("conversations", { id: clientIdFilter(clients) });
  const recordsById = new Map(storedGroups.map((record) => [record.id, record]));
  return clients.map((client) => ({
    record: recordsById.get(client.id) ?? emptyGroupRecord(client),
    participants: participants.get(client.id) ?? [],
  }));
}

/** The record of a client's group in which nothing has happened yet. */
const emptyGroupRecord = memoize(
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

export const findClientGroup = (firm: UnrestrictedFirm, client: RecordOf<"clients">): Conversation =>
  listClientGroups(firm, [client])[0];

/** A contact's conversations about one client: the client's group first, then the direct ones. */
export const listContactConversations = (
  firm: UnrestrictedFirm,
  contactId: string,
  client: RecordOf<"clients">,
): Conversation[] => [
  findClientGroup(firm, client),
  ...firm
    .list("conversations", { memberIds: contactId, clientId: client.id })
    .map((record) => describeDirectConversation(firm, record)),
];

/** All conversations of a staff member, latest first. Client groups without messages come last. */
export function listStaffConversations(firm: UnrestrictedFirm, userId: string): Conversation[] {
  const directConversations = firm
    .list("conversations", { memberIds: userId })
    .map((record) => describeDirectConversation(firm, record));
  return [...directConversations, ...listClientGroups(firm, listChatClients(firm, userId))].sort(
    ({ record: one }, { record: other }) =>
      Number(one.activeAt < other.activeAt) - Number(one.activeAt > other.activeAt),
  );
}

/** Finds a conversation if this participant takes part in it. */
export function findConversation(
  firm: UnrestrictedFirm,
  conversationId: string,
  participantId: string,
): Conversation | undefined {
  const client = firm.get("clients", conversationId);
  const record = client ? undefined : firm.get("conversations", conversationId);
  const conversation = client
    ? findClientGroup(firm, client)
    : record && describeDirectConversation(firm, record);
  return conversation?.participants.some(({ id }) => id === participantId) ? conversation : undefined;
}

/** Two people have one direct conversation, or one per client if one of them is a client's contact. */
export function findOrCreateDirectConversation(
  { clock }: ServerContext,
  firm: UnrestrictedFirm,
  [oneId, otherId]: readonly [string, string],
  clientId: string | null = null,
): Conversation {
  const existingRecord = firm
    .list("conversations", { memberIds: oneId })
    .find((record) => record.memberIds.includes(otherId) && record.clientId === clientId);
  const record: ConversationRecord = existingRecord ?? {
    id: randomUUID(),
    kind: "direct",
    clientId,
    memberIds: [oneId, otherId],
    progress: {},
    messageCount: 0,
    lastMessageId: null,
    activeAt: clock.now(),
  };
  return describeDirectConversation(firm, existingRecord ?? firm.write("conversations", record));
}

export function setArchived(
  firm: UnrestrictedFirm,
  { record }: Conversation,
  userId: string,
  archived: boolean,
): void {
  const progress = { ...record.progress, [userId]: { ...participantProgress(record, userId), archived } };
  firm.write("conversations", { ...record, progress });
}
