import type { Firm, WholeFirm } from "@server/store/firm";
import { settingOf } from "@server/store/settings";
import { PORTAL_TAB_CATALOG, type PortalTabId } from "@/contract/choices/portal";
import type { ClientContact } from "@/contract/clientContacts";
import type { ClientGroupPortalContact } from "@/contract/clientGroups";

/** A person at a client, or at a group of clients, by the address that opens the portal. */
export type Contact = (ClientContact | ClientGroupPortalContact) & { email: string };

/** Who has signed in to the portal. */
export interface Guest {
  /** All of it: what he sees follows from his clients. */
  firm: WholeFirm;
  contact: Contact;
  clients: ReadonlySet<string>;
}

/** Whom an address lets in, with all clients that name it: nobody, once none does any more. */
export function guestOf(firm: WholeFirm, email: string): Guest | undefined {
  const own = firm.list("clientContacts", { email }).filter(({ hasPortalAccess }) => hasPortalAccess);
  const ofGroups = firm.list("clientGroupPortalContacts", { email });
  const members = firm.list("clientGroupMembers", {
    groupId: new Set(ofGroups.map(({ groupId }) => groupId)),
  });
  const clients = new Set([...own, ...members].map(({ clientId }) => clientId));
  if (clients.size === 0) return undefined;
  // Whoever stands at several clients is one person: the log knows him by the oldest of these records.
  const [oldest] = [...own, ...ofGroups].sort((one, other) => (one.createdAt < other.createdAt ? -1 : 1));
  return { firm, contact: { ...oldest, email }, clients };
}

/** The tabs of the portal that are switched on. */
export function openTabs(firm: Firm): ReadonlySet<PortalTabId> {
  const chosen = settingOf(firm, "client_portal.access");
  const open = PORTAL_TAB_CATALOG.filter(({ id, defaultEnabled }) => (chosen ? chosen[id] : defaultEnabled));
  return new Set(open.map(({ id }) => id));
}
