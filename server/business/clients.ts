import { randomUUID } from "node:crypto";
import type { StaffRequest } from "@server/api/defineHandlers";
import type { Firm } from "@server/store/firm";
import type { Client, clientOperations } from "@/contract/clients";
import type { ParsedInputOf } from "@/contract/operation";
import { checkStillInFirm } from "./staff";

type NewClient = ParsedInputOf<(typeof clientOperations)["clients.create"]>;

/** Adds a client with the next free code, unless `fields` has one. Needs the right "clients:create". */
export function addClient({ firm, caller, staffInScope }: StaffRequest, fields: NewClient): Client {
  checkStillInFirm(firm, fields.assignedTo);
  const clientCode = fields.clientCode || firm.unrestricted.nextCode("clients", "clientCode", "CL-");
  const currency = fields.currency || "Rupees";
  const client = firm.add("clients", { ...fields, clientCode, currency, status: "Active" });
  const assignees = new Set(client.assignedTo ? [client.assignedTo] : []);
  // A caller who sees only assigned clients must be assigned, or the new client would be hidden from them.
  if (staffInScope() !== "all" || !firm.get("clients", client.id)) assignees.add(caller.id);
  for (const userId of assignees) {
    firm.unrestricted.write("clientAssignees", {
      id: randomUUID(),
      clientId: client.id,
      userId,
      role: "Assignee",
    });
  }
  return client;
}

/** Recurring invoices and agents skip inactive clients. */
export const isActiveClient = ({ unrestricted }: Firm, clientId: string): boolean =>
  unrestricted.getOrThrow("clients", clientId).status === "Active";

/** Returns a function that gives the name and code of a client, for records that show them. */
export function createClientLabelFinder(
  firm: Firm,
): (clientId: string) => { clientName: string; clientCode: string } {
  const clients = firm.detailsById("clients", "businessName", "clientCode");
  return (clientId) => {
    const { businessName = "", clientCode = "" } = clients.get(clientId) ?? {};
    return { clientName: businessName, clientCode };
  };
}
