import type { Client } from "@/contract/clients";
import type { MemberRequest } from "./answers";
import { settingOf } from "./firms";
import { Refusal } from "./refusal";
import { scopeOf, staffWithin } from "./rights";
import type { Firm } from "./store";

/** The clients for whom one of these members works: as an assignee, or as the one whom the client's record names. */
function clientsOf(firm: Firm, staff: ReadonlySet<string>): Set<string> {
  const assignments = firm.list("clientAssignees", { userId: staff });
  const named = firm.list("clients", { assignedTo: staff });
  return new Set([...assignments.map(({ clientId }) => clientId), ...named.map(({ id }) => id)]);
}

/** The clients that the caller may see. Undefined stands for all, as it does in a search. */
export function visibleClients({ firm, rights, caller }: MemberRequest): ReadonlySet<string> | undefined {
  if (settingOf(firm, "access_controls").clientAccessRestriction !== "assigned") return undefined;
  const staff = staffWithin(firm, scopeOf(rights, "clients:view") ?? "own", caller.id);
  return staff === "all" ? undefined : clientsOf(firm, staff);
}

/** A client that the caller may see. What lies under a client is read through this. */
export function clientToRead(request: MemberRequest, id: string): Client {
  const client = request.firm.need("clients", id, "This client");
  if (visibleClients(request)?.has(client.id) === false) {
    throw new Refusal("not_found", "This client isn't among those you work for.");
  }
  return client;
}

/** A client that the asked right covers. What lies under a client is changed through this. */
export function clientToChange(request: MemberRequest, id: string): Client {
  const client = clientToRead(request, id);
  const staff = request.within();
  if (staff !== "all" && !clientsOf(request.firm, staff).has(client.id)) {
    throw new Refusal("forbidden", `${client.businessName} isn't among the clients you work for.`);
  }
  return client;
}
