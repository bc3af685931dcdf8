import { defineHandlers } from "@server/api/defineHandlers";
import { keepMessagesVisibleToContacts, moveMessagesToPredecessor } from "@server/business/contactsInChat";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import {
  type ClientContact,
  type clientContactOperations,
  PORTAL_ACCESS_NEEDS_EMAIL,
  requiresEmailForPortalAccess,
  updateClientContactInputSchema,
} from "@/contract/clientContacts";

const MAX_SEARCH_RESULTS = 20;

/**
 * Adds or edits a contact with the function `addOrEdit`. Refuses portal access without an e-mail address. If the
 * contact is primary, the client's other contacts aren't any more.
 */
function saveContact(firm: Firm, addOrEdit: () => ClientContact): ClientContact {
  return firm.runInTransaction(() => {
    const contact = addOrEdit();
    if (!requiresEmailForPortalAccess(contact)) {
      const fieldErrors = { email: [PORTAL_ACCESS_NEEDS_EMAIL] };
      throw new Refusal("validation_failed", PORTAL_ACCESS_NEEDS_EMAIL, { fieldErrors });
    }
    if (contact.isPrimary) {
      for (const other of firm.list("clientContacts", { clientId: contact.clientId })) {
        if (other.isPrimary && other.id !== contact.id) {
          firm.unrestricted.write("clientContacts", { ...other, isPrimary: false });
        }
      }
    }
    return contact;
  });
}

/**
 * Requires the right to edit the client too. Otherwise, users who had added a contact could still enter their own
 * e-mail address there after losing access to the client, and open its portal.
 */
function getEditableContactOrThrow(firm: Firm, id: string): ClientContact {
  const contact = firm.getOrThrow("clientContacts", id);
  firm.getEditableOrThrow("clients", contact.clientId);
  return contact;
}

/** The primary contact comes first, then the others by name. */
export function listClientContacts(firm: Firm, clientId: string): ClientContact[] {
  firm.getOrThrow("clients", clientId);
  return firm.list("clientContacts", { clientId }).sort((a, b) => Number(b.isPrimary) - Number(a.isPrimary));
}

export const clientContacts = defineHandlers<typeof clientContactOperations>({
  "clientContacts.list": {
    right: "clients:view",
    run: ({ firm }, { clientId }) => ({ items: listClientContacts(firm, clientId) }),
  },
  "clientContacts.search": {
    right: "clients:view",
    run: ({ firm }, { q }) => {
      const { items } = firm.page("clientContacts", { limit: MAX_SEARCH_RESULTS, q });
      const clientNames = firm.namesById("clients");
      return {
        items: items.map((contact) => ({ ...contact, clientName: clientNames.get(contact.clientId) ?? "" })),
      };
    },
  },
  "clientContacts.create": {
    right: "clients:edit",
    run: ({ firm }, fields) => saveContact(firm, () => firm.add("clientContacts", fields)),
  },
  "clientContacts.update": {
    right: "clients:edit",
    run: ({ firm }, { id, madeOf, ...changes }) => {
      const before = getEditableContactOrThrow(firm, id);
      checkEditConflict(updateClientContactInputSchema, madeOf, before, changes);
      return keepMessagesVisibleToContacts(firm.unrestricted, [before.clientId], () => {
        const contact = saveContact(firm, () => firm.edit("clientContacts", id, changes));
        moveMessagesToPredecessor(firm.unrestricted, before, contact);
        return contact;
      });
    },
  },
  "clientContacts.delete": {
    right: "clients:edit",
    run: ({ firm }, { id }) => {
      const { clientId } = getEditableContactOrThrow(firm, id);
      keepMessagesVisibleToContacts(firm.unrestricted, [clientId], () => firm.remove("clientContacts", id));
      return {};
    },
  },
});
