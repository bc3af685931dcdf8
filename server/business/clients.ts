import { randomUUID } from "node:crypto";
import type { MemberRequest } from "@server/door/answers";
import type { Firm } from "@server/store/firm";
import type { Client, clientOperations } from "@/contract/clients";
import type { ParsedInputOf } from "@/contract/operation";
import { needHere } from "./staff";

type NewClient = ParsedInputOf<(typeof clientOperations)["clients.create"]>;

/** Takes a client in, numbered unless it comes with a code, for whoever asks with the right to create clients. */
export function addClient({ firm, caller, within }: MemberRequest, fields: NewClient): Client {
  needHere(firm, fields.assignedTo);
  const clientCode = fields.clientCode || firm.whole.nextCode("clients", "clientCode", "CL-");
  const currency = fields.currency || "Rupees";
  const client = firm.add("clients", { ...fields, clientCode, currency, status: "Active" });
  const assignees = new Set(client.assignedTo ? [client.assignedTo] : []);
  // Who works for his own clients alone would lose sight of this one.
  if (within() !== "all" || !firm.get("clients", client.id)) assignees.add(caller.id);
  for (const userId of assignees) {
    firm.whole.write("clientAssignees", { id: randomUUID(), clientId: client.id, userId, role: "Assignee" });
  }
  return client;
}

/** Whether the server does for him what nobody has to ask for. An inactive client gets only what somebody sends him. */
export const isActive = ({ whole }: Firm, clientId: string): boolean =>
  whole.need("clients", clientId).status === "Active";

/** What records that lie under clients show of them. */
export function clientsShown(firm: Firm): (clientId: string) => { clientName: string; clientCode: string } {
  const clients = firm.details("clients", "businessName", "clientCode");
  return (clientId) => {
    const { businessName = "", clientCode = "" } = clients.get(clientId) ?? {};
    return { clientName: businessName, clientCode };
  };
}
