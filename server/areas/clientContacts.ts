import { randomUUID } from "node:crypto";
import { answers } from "@server/answers";
import { clientToChange, clientToRead, visibleClients } from "@server/clientAccess";
import { Refusal } from "@server/refusal";
import type { Firm } from "@server/store";
import { withoutBlanks } from "@server/withoutBlanks";
import {
  type ClientContact,
  type clientContactOperations,
  PORTAL_ACCESS_NEEDS_EMAIL,
  requiresEmailForPortalAccess,
} from "@/contract/clientContacts";

const CONTACT = "This contact";
const SEARCH_RESULTS = 20;

const nameOf = ({ firstName, lastName = "" }: ClientContact) => `${firstName} ${lastName}`.trim();

function save(firm: Firm, contact: ClientContact, action: string, summary: string): ClientContact {
  if (!requiresEmailForPortalAccess(contact)) {
    const fieldErrors = { email: [PORTAL_ACCESS_NEEDS_EMAIL] };
    throw new Refusal("validation_failed", PORTAL_ACCESS_NEEDS_EMAIL, { fieldErrors });
  }
  return firm.together(() => {
    if (contact.isPrimary) {
      for (const other of firm.list("clientContacts", { clientId: contact.clientId })) {
        if (other.isPrimary && other.id !== contact.id) {
          firm.write("clientContacts", { ...other, isPrimary: false });
        }
      }
    }
    return firm.change("clientContacts", contact, { action, summary });
  });
}

export const clientContacts = answers<typeof clientContactOperations>({
  "clientContacts.list": {
    right: "clients:view",
    run: (request, { clientId }) => {
      const { id } = clientToRead(request, clientId);
      const contacts = request.firm.list("clientContacts", { clientId: id });
      return { items: contacts.sort((a, b) => Number(b.isPrimary) - Number(a.isPrimary)) };
    },
  },
  "clientContacts.search": {
    right: "clients:view",
    run: (request, { q }) => {
      const { firm } = request;
      const clientId = visibleClients(request);
      const { items } = firm.page("clientContacts", { limit: SEARCH_RESULTS, q }, { clientId });
      const names = firm.names("clients");
      return {
        items: items.map((contact) => ({ ...contact, clientName: names.get(contact.clientId) ?? "" })),
      };
    },
  },
  "clientContacts.create": {
    right: "clients:create",
    run: (request, fields) => {
      const client = clientToChange(request, fields.clientId);
      const now = request.clock.now();
      const contact = {
        ...withoutBlanks(fields),
        id: randomUUID(),
        clientId: client.id,
        createdAt: now,
        updatedAt: now,
      };
      const summary = `added the contact ${nameOf(contact)} to ${client.businessName}`;
      return save(request.firm, contact, "clientContact.created", summary);
    },
  },
  "clientContacts.update": {
    right: "clients:edit",
    run: (request, changes) => {
      const stored = request.firm.need("clientContacts", changes.id, CONTACT);
      const client = clientToChange(request, stored.clientId);
      const contact = {
        ...withoutBlanks({ ...stored, ...changes }),
        id: stored.id,
        updatedAt: request.clock.now(),
      };
      const summary = `changed the contact ${nameOf(contact)} of ${client.businessName}`;
      return save(request.firm, contact, "clientContact.updated", summary);
    },
  },
  "clientContacts.delete": {
    right: "clients:delete",
    run: (request, { id }) => {
      const contact = request.firm.need("clientContacts", id, CONTACT);
      const client = clientToChange(request, contact.clientId);
      const summary = `removed the contact ${nameOf(contact)} from ${client.businessName}`;
      request.firm.remove("clientContacts", contact, { action: "clientContact.deleted", summary });
      return {};
    },
  },
});
