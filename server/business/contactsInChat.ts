import { randomUUID } from "node:crypto";
import { isDeepStrictEqual } from "node:util";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { ContactSnapshot, ConversationRecord } from "@server/store/tables/chat";
import type { ClientContact } from "@/contract/clientContacts";
import { listPortalContacts, portalEmailAddress } from "./participants";

/**
 * Runs `change`, which adds, edits or deletes contacts of these clients. A person can have several contact records, and
 * chat knows them by the oldest. If `change` makes another record the oldest, it takes over the person's `progress` in
 * the client's group. Otherwise the person would count as new there, and couldn't see the earlier messages.
 */
export function keepMessagesVisibleToContacts<T>(
  firm: UnrestrictedFirm,
  clientIds: Iterable<string>,
  change: () => T,
): T {
  const id = new Set(clientIds);
  return firm.runInTransaction(() => {
    const contactsBefore = listPortalContacts(firm, id);
    const progressBefore = new Map(
      firm.list("conversations", { id }).map((group) => [group.id, group.progress]),
    );
    const result = change();
    const contactsAfter = listPortalContacts(firm, id);
    for (const group of firm.list("conversations", { id })) {
      const movedProgress = (contactsAfter.get(group.id) ?? []).flatMap((contact) => {
        const previousContact = contactsBefore
          .get(group.id)
          ?.find((other) => portalEmailAddress(other) === portalEmailAddress(contact));
        const previousProgress =
          previousContact &&
          previousContact.id !== contact.id &&
          progressBefore.get(group.id)?.[previousContact.id];
        return previousProgress ? [[contact.id, previousProgress] as const] : [];
      });
      if (movedProgress.length === 0) continue;
      firm.write("conversations", {
        ...group,
        progress: { ...group.progress, ...Object.fromEntries(movedProgress) },
      });
    }
    return result;
  });
}

const contactIdentity = (contact: ClientContact): ContactSnapshot => ({
  name: [contact.firstName, contact.lastName].filter(Boolean).join(" "),
  address: portalEmailAddress(contact),
});

/**
 * Call this after a contact record was changed. If both name and e-mail address differ from those at the start of a
 * conversation, the record now belongs to a successor. The earlier messages are then moved to a new contact record that
 * is marked as deleted, so that only the staff can read them.
 */
export function moveMessagesToPredecessor(
  firm: UnrestrictedFirm,
  before: ClientContact,
  contact: ClientContact,
): void {
  const { id, clientId } = contact;
  const [previousIdentity, currentIdentity] = [contactIdentity(before), contactIdentity(contact)];
  if (isDeepStrictEqual(previousIdentity, currentIdentity)) return;
  const group = firm.get("conversations", clientId);
  const directConversations = firm.list("conversations", { memberIds: id });
  let predecessorId: string | undefined;
  for (const record of group && hasTakenPart(firm, group, id)
    ? [group, ...directConversations]
    : directConversations) {
    const { [id]: initialIdentity = previousIdentity, ...others } = record.contacts ?? {};
    const hasSuccessor =
      initialIdentity.name.toLowerCase() !== currentIdentity.name.toLowerCase() &&
      initialIdentity.address !== currentIdentity.address;
    if (hasSuccessor) {
      predecessorId ??= addDeletedPredecessor(firm, contact, initialIdentity);
      replaceParticipant(firm, { ...record, contacts: others }, id, predecessorId);
    } else firm.write("conversations", { ...record, contacts: { ...others, [id]: initialIdentity } });
  }
}

const hasTakenPart = (
  firm: UnrestrictedFirm,
  { id, progress }: ConversationRecord,
  contactId: string,
): boolean =>
  contactId in progress ||
  firm.list("messages", { conversationId: id }).some(({ senderId }) => senderId === contactId);

/**
 * After a contact record was changed to name another person, adds a record for the person whom it named before. The new
 * record is marked as deleted from the start.
 */
function addDeletedPredecessor(
  firm: UnrestrictedFirm,
  { clientId, createdAt }: ClientContact,
  known: ContactSnapshot,
): string {
  const id = randomUUID();
  firm.softDelete("clientContacts", {
    ...{ id, clientId, firstName: known.name, email: known.address || undefined },
    ...{ isPrimary: false, hasPortalAccess: false, createdAt, updatedAt: createdAt },
  });
  return id;
}

/** Replaces a participant's id in a conversation and in the messages that this participant sent. */
function replaceParticipant(
  firm: UnrestrictedFirm,
  record: ConversationRecord,
  id: string,
  newId: string,
): void {
  const { [id]: participantProgress, ...progress } = record.progress;
  firm.write("conversations", {
    ...record,
    memberIds: record.memberIds.map((memberId) => (memberId === id ? newId : memberId)),
    progress: participantProgress ? { ...progress, [newId]: participantProgress } : progress,
  });
  for (const message of firm.list("messages", { conversationId: record.id })) {
    if (message.senderId === id) firm.write("messages", { ...message, senderId: newId });
  }
}
