import type { Firm, UnrestrictedFirm } from "@server/store/firm";
import { getSetting } from "@server/store/settings";
import type { ClientContact } from "@/contract/clientContacts";
import type { ClientGroupPortalContact } from "@/contract/clientGroups";
import { PORTAL_TAB_CATALOG, type PortalTabId } from "@/contract/constants/portal";

/** A contact of a client or client group, with the e-mail address that is used to sign in. */
export type SignedInContact = (ClientContact | ClientGroupPortalContact) & { email: string };

/** A client's contact who is signed in to the portal. */
export interface PortalCaller {
  /** Not limited yet: what the contact may see depends on `clients`. */
  firm: UnrestrictedFirm;
  contact: SignedInContact;
  clients: ReadonlySet<string>;
}

/**
 * Finds the contact with this e-mail address, and all clients whose portal they may open. Returns undefined if there is
 * no such client.
 */
export function findPortalCaller(firm: UnrestrictedFirm, email: string): PortalCaller | undefined {
  const clientContacts = firm
    .list("clientContacts", { email })
    .filter(({ hasPortalAccess }) => hasPortalAccess);
  const groupContacts = firm.list("clientGroupPortalContacts", { email });
  const groupMembers = firm.list("clientGroupMembers", {
    groupId: new Set(groupContacts.map(({ groupId }) => groupId)),
  });
  const clients = new Set([...clientContacts, ...groupMembers].map(({ clientId }) => clientId));
  if (clients.size === 0) return undefined;
  // A person may be a contact of several clients. The audit log names them by the oldest of these records.
  const [oldest] = [...clientContacts, ...groupContacts].sort((one, other) =>
    one.createdAt < other.createdAt ? -1 : 1,
  );
  return { firm, contact: { ...oldest, email }, clients };
}

export function listEnabledPortalTabs(firm: Firm): ReadonlySet<PortalTabId> {
  const setting = getSetting(firm, "client_portal.access");
  const enabledTabs = PORTAL_TAB_CATALOG.filter(({ id, defaultEnabled }) =>
    setting ? setting[id] : defaultEnabled,
  );
  return new Set(enabledTabs.map(({ id }) => id));
}
