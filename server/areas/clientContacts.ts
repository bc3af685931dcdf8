import { keepingPlaces, leaveToPredecessor } from "@server/business/contactsInChat";
import { answers } from "@server/door/answers";
import type { Firm } from "@server/store/firm";
import { checkMadeOf } from "@server/store/madeOf";
import { Refusal } from "@server/store/refusal";
import {
  type ClientContact,
  type clientContactOperations,
  PORTAL_ACCESS_NEEDS_EMAIL,
  requiresEmailForPortalAccess,
  updateClientContactInputSchema,
} from "@/contract/clientContacts";

const SEARCH_RESULTS = 20;

/** Saves a contact, who takes the first place from whoever had it. */
function save(firm: Firm, change: () => ClientContact): ClientContact {
  return firm.together(() => {
    const contact = change();
    if (!requiresEmailForPortalAccess(contact)) {
      const fieldErrors = { email: [PORTAL_ACCESS_NEEDS_EMAIL] };
      throw new Refusal("validation_failed", PORTAL_ACCESS_NEEDS_EMAIL, { fieldErrors });
    }
    if (contact.isPrimary) {
      for (const other of firm.list("clientContacts", { clientId: contact.clientId })) {
        if (other.isPrimary && other.id !== contact.id) {
          firm.whole.write("clientContacts", { ...other, isPrimary: false });
        }
      }
    }
    return contact;
  });
}

/** Whoever has added a contact may work for others by now, and would put his own address there to read on in the portal. */
function needOfOwn(firm: Firm, id: string): ClientContact {
  const contact = firm.need("clientContacts", id);
  firm.needCovered("clients", contact.clientId);
  return contact;
}

/** The client's first contact, then all others by their names. */
export function contactsOf(firm: Firm, clientId: string): ClientContact[] {
  firm.need("clients", clientId);
  return firm.list("clientContacts", { clientId }).sort((a, b) => Number(b.isPrimary) - Number(a.isPrimary));
}

export const clientContacts = answers<typeof clientContactOperations>({
  "clientContacts.list": {
    right: "clients:view",
    run: ({ firm }, { clientId }) => ({ items: contactsOf(firm, clientId) }),
  },
  "clientContacts.search": {
    right: "clients:view",
    run: ({ firm }, { q }) => {
      const { items } = firm.page("clientContacts", { limit: SEARCH_RESULTS, q });
      const names = firm.names("clients");
      return {
        items: items.map((contact) => ({ ...contact, clientName: names.get(contact.clientId) ?? "" })),
      };
    },
  },
  "clientContacts.create": {
    right: "clients:edit",
    run: ({ firm }, fields) => save(firm, () => firm.add("clientContacts", fields)),
  },
  "clientContacts.update": {
    right: "clients:edit",
    run: ({ firm }, { id, madeOf, ...changes }) => {
      const before = needOfOwn(firm, id);
      checkMadeOf(updateClientContactInputSchema, madeOf, before, changes);
      return keepingPlaces(firm.whole, [before.clientId], () => {
        const contact = save(firm, () => firm.edit("clientContacts", id, changes));
        leaveToPredecessor(firm.whole, before, contact);
        return contact;
      });
    },
  },
  "clientContacts.delete": {
    right: "clients:edit",
    run: ({ firm }, { id }) => {
      const { clientId } = needOfOwn(firm, id);
      keepingPlaces(firm.whole, [clientId], () => firm.remove("clientContacts", id));
      return {};
    },
  },
});
