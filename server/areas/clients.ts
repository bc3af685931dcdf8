import { randomUUID } from "node:crypto";
import { answers, type MemberRequest } from "@server/answers";
import { clientToChange, clientToRead, visibleClients } from "@server/clientAccess";
import { Refusal } from "@server/refusal";
import type { Firm } from "@server/store";
import { withoutBlanks } from "@server/withoutBlanks";
import type { Client, clientOperations } from "@/contract/clients";
import type { ParsedInputOf } from "@/contract/operation";

type NewClient = ParsedInputOf<(typeof clientOperations)["clients.create"]>;

const CODE = "CL-";
const nextCode = (firm: Firm) =>
  CODE + String(firm.lastNumber("clients", "clientCode", CODE) + 1).padStart(4, "0");

/** What is deleted with its client. */
const BELONGINGS = ["clientContacts", "clientAssignees"] as const;

/** Asked of what is sent alone: who was assigned once may have left the firm, and his clients still change. */
function checkAssignee(firm: Firm, { assignedTo }: { assignedTo?: string | null }): void {
  if (assignedTo) firm.need("staff", assignedTo, "The person this client is assigned to");
}

function save(firm: Firm, client: Client, action: string, summary: string): Client {
  const { id, clientCode } = client;
  const other = firm.find("clients", { clientCode });
  if (other && other.id !== id) {
    throw new Refusal("conflict", `Another client already has the Client ID ${other.clientCode}.`);
  }
  return firm.change("clients", client, { action, summary });
}

function add({ firm, caller, clock, within }: MemberRequest, fields: NewClient): Client {
  checkAssignee(firm, fields);
  const now = clock.now();
  const client = {
    ...withoutBlanks(fields),
    currency: fields.currency || "Rupees",
    clientCode: fields.clientCode || nextCode(firm),
    id: randomUUID(),
    status: "Active" as const,
    createdAt: now,
    updatedAt: now,
  };
  save(firm, client, "client.created", `added the client ${client.businessName}`);
  // Who works for his own clients alone would lose sight of this one.
  if (within() !== "all") {
    firm.write("clientAssignees", {
      id: randomUUID(),
      clientId: client.id,
      userId: caller.id,
      role: "Assignee",
    });
  }
  return client;
}

export const clients = answers<typeof clientOperations>({
  "clients.list": {
    right: "clients:view",
    run: (request, query) => request.firm.page("clients", query, { id: visibleClients(request) }),
  },
  "clients.get": { right: "clients:view", run: (request, { id }) => clientToRead(request, id) },
  "clients.create": {
    right: "clients:create",
    run: (request, fields) => request.firm.together(() => add(request, fields)),
  },
  "clients.import": {
    right: "clients:create",
    run: (request, { rows }) =>
      request.firm.together(() => {
        const failed: { row: number; error: string }[] = [];
        for (const [index, fields] of rows.entries()) {
          try {
            add(request, fields);
          } catch (error) {
            if (!(error instanceof Refusal)) throw error;
            failed.push({ row: index + 1, error: error.message });
          }
        }
        return { created: rows.length - failed.length, failed };
      }),
  },
  "clients.update": {
    right: "clients:edit",
    run: (request, changes) => {
      const stored = clientToChange(request, changes.id);
      checkAssignee(request.firm, changes);
      const client = {
        ...withoutBlanks({ ...stored, ...changes }),
        id: stored.id,
        currency: changes.currency || stored.currency,
        clientCode: changes.clientCode?.trim() || stored.clientCode,
        updatedAt: request.clock.now(),
      };
      return save(request.firm, client, "client.updated", `changed the client ${client.businessName}`);
    },
  },
  "clients.delete": {
    right: "clients:delete",
    run: (request, { id }) => {
      const { firm } = request;
      const client = clientToChange(request, id);
      firm.together(() => {
        for (const table of BELONGINGS) {
          for (const record of firm.list(table, { clientId: client.id })) firm.hide(table, record);
        }
        const summary = `deleted the client ${client.businessName}`;
        firm.remove("clients", client, { action: "client.deleted", summary });
      });
      return {};
    },
  },
  "clients.getLedger": {
    right: "clients:view",
    run: (request, { id }) => {
      clientToRead(request, id);
      // Invoices and payments make the lines. Nobody can write either yet.
      return { items: [] };
    },
  },
});
