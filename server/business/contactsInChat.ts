import { randomUUID } from "node:crypto";
import { isDeepStrictEqual } from "node:util";
import type { WholeFirm } from "@server/store/firm";
import type { ConversationRecord, KnownContact } from "@server/store/tables/chat";
import type { ClientContact } from "@/contract/clientContacts";
import { addressOf, portalContactsOf } from "./participants";

/**
 * Changes by which records some clients' contacts are let in. Who is known by another one from then on keeps his place in
 * the client's group, with what he could read there.
 */
export function keepingPlaces<T>(firm: WholeFirm, clientIds: Iterable<string>, change: () => T): T {
  const id = new Set(clientIds);
  return firm.together(() => {
    const known = portalContactsOf(firm, id);
    const places = new Map(firm.list("conversations", { id }).map((group) => [group.id, group.progress]));
    const result = change();
    const people = portalContactsOf(firm, id);
    for (const group of firm.list("conversations", { id })) {
      const kept = (people.get(group.id) ?? []).flatMap((contact) => {
        const before = known.get(group.id)?.find((other) => addressOf(other) === addressOf(contact));
        const place = before && before.id !== contact.id && places.get(group.id)?.[before.id];
        return place ? [[contact.id, place] as const] : [];
      });
      if (kept.length === 0) continue;
      firm.write("conversations", { ...group, progress: { ...group.progress, ...Object.fromEntries(kept) } });
    }
    return result;
  });
}

const whoIs = (contact: ClientContact): KnownContact => ({
  name: [contact.firstName, contact.lastName].filter(Boolean).join(" "),
  address: addressOf(contact),
});

/**
 * A contact's record was changed. Once it has both another name and another address than when a conversation began, it
 * was given to a successor: what was written before stays with the staff, as that of a contact who is gone.
 */
export function leaveToPredecessor(firm: WholeFirm, before: ClientContact, contact: ClientContact): void {
  const { id, clientId } = contact;
  const [was, is] = [whoIs(before), whoIs(contact)];
  if (isDeepStrictEqual(was, is)) return;
  const group = firm.get("conversations", clientId);
  const own = firm.list("conversations", { memberIds: id });
  let predecessorId: string | undefined;
  for (const record of group && tookPart(firm, group, id) ? [group, ...own] : own) {
    const { [id]: began = was, ...others } = record.contacts ?? {};
    const isSomebodyElse = began.name.toLowerCase() !== is.name.toLowerCase() && began.address !== is.address;
    if (isSomebodyElse) {
      predecessorId ??= addPredecessor(firm, contact, began);
      giveTo(firm, { ...record, contacts: others }, id, predecessorId);
    } else firm.write("conversations", { ...record, contacts: { ...others, [id]: began } });
  }
}

const tookPart = (firm: WholeFirm, { id, progress }: ConversationRecord, contactId: string): boolean =>
  contactId in progress ||
  firm.list("messages", { conversationId: id }).some(({ senderId }) => senderId === contactId);

/** A record of his own for who had this one before, deleted from the start. */
function addPredecessor(
  firm: WholeFirm,
  { clientId, createdAt }: ClientContact,
  known: KnownContact,
): string {
  const id = randomUUID();
  firm.hide("clientContacts", {
    ...{ id, clientId, firstName: known.name, email: known.address || undefined },
    ...{ isPrimary: false, hasPortalAccess: false, createdAt, updatedAt: createdAt },
  });
  return id;
}

/** Puts another id in the place of somebody's, also on what he wrote. */
function giveTo(firm: WholeFirm, record: ConversationRecord, id: string, otherId: string): void {
  const { [id]: place, ...progress } = record.progress;
  firm.write("conversations", {
    ...record,
    memberIds: record.memberIds.map((memberId) => (memberId === id ? otherId : memberId)),
    progress: place ? { ...progress, [otherId]: place } : progress,
  });
  for (const message of firm.list("messages", { conversationId: record.id })) {
    if (message.senderId === id) firm.write("messages", { ...message, senderId: otherId });
  }
}
