import { randomUUID } from "node:crypto";
import { answers, type MemberRequest } from "@server/answers";
import { importRows } from "@server/importRows";
import { ledgerOf } from "@server/ledger";
import type { Client, clientOperations } from "@/contract/clients";
import type { ParsedInputOf } from "@/contract/operation";
import { financialYearOf } from "@/ui/modules/services/rules/schedule";

type NewClient = ParsedInputOf<(typeof clientOperations)["clients.create"]>;

function add({ firm, caller, within }: MemberRequest, fields: NewClient): Client {
  const clientCode = fields.clientCode || firm.whole.nextCode("clients", "clientCode", "CL-");
  const currency = fields.currency || "Rupees";
  const client = firm.add("clients", { ...fields, clientCode, currency, status: "Active" });
  // Who works for his own clients alone would lose sight of this one.
  if (within() !== "all" || !firm.get("clients", client.id)) {
    const assignment = {
      id: randomUUID(),
      clientId: client.id,
      userId: caller.id,
      role: "Assignee" as const,
    };
    firm.whole.write("clientAssignees", assignment);
  }
  return client;
}

export const clients = answers<typeof clientOperations>({
  "clients.list": { right: "clients:view", run: ({ firm }, query) => firm.page("clients", query) },
  "clients.get": { right: "clients:view", run: ({ firm }, { id }) => firm.need("clients", id) },
  "clients.create": {
    right: "clients:create",
    run: (request, fields) => request.firm.together(() => add(request, fields)),
  },
  "clients.import": {
    right: "clients:create",
    run: (request, { rows }) => importRows(request.firm, rows, (fields) => add(request, fields)),
  },
  "clients.update": {
    right: "clients:edit",
    run: ({ firm }, { id, ...changes }) => {
      // Neither can be emptied.
      const clientCode = changes.clientCode?.trim() || undefined;
      const currency = changes.currency || undefined;
      return firm.edit("clients", id, { ...changes, clientCode, currency });
    },
  },
  "clients.delete": {
    right: "clients:delete",
    run: ({ firm }, { id }) => {
      firm.remove("clients", id);
      return {};
    },
  },
  "clients.getLedger": {
    right: "clients:view",
    run: ({ firm, clock }, { id, fy = financialYearOf(clock.today()), billingOrgId }) => {
      firm.need("clients", id);
      // Nobody can write invoices or receipts yet.
      const account = { invoices: [], receipts: [], billingOrgs: new Map() };
      return { items: ledgerOf(account, { fy, billingOrgId }) };
    },
  },
});
