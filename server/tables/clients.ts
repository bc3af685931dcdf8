import type { ClientAssigneeRole } from "@/contract/choices/clientAssignees";
import { clientContactSchema } from "@/contract/clientContacts";
import { clientSchema } from "@/contract/clients";
import { own, table } from "./table";

/** A member of the staff who works for a client. */
export interface ClientAssignment {
  id: string;
  clientId: string;
  userId: string;
  role: ClientAssigneeRole;
}

export const clientTables = {
  clients: table(clientSchema, {
    refers: { assignedTo: "staff" },
    sight: {
      right: "clients:view",
      setting: "clientAccessRestriction",
      people: ["assignedTo"],
      through: { clientAssignees: "userId" },
    },
    noun: "client",
    name: "businessName",
    find: ["clientCode", "assignedTo"],
    unique: { clientCode: "Client ID" },
    search: ["businessName", "legalName", "contactName", "clientCode", "gstin", "pan", "email", "mobile"],
    order: "businessName",
    resource: "clients",
  }),
  clientContacts: table(clientContactSchema, {
    of: { clientId: "clients" },
    noun: "contact",
    name: ["firstName", "lastName"],
    search: ["firstName", "middleName", "lastName", "email", "mobile", "din", "pan"],
    order: "firstName",
    resource: "client-contacts",
  }),
  clientAssignees: table(own<ClientAssignment>(), {
    of: { clientId: "clients" },
    refers: { userId: "staff" },
    noun: "assignment",
    find: ["userId"],
    order: "role",
    resource: "client-assignees",
  }),
};
