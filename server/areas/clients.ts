import { addClient } from "@server/business/clients";
import { needPaidBack } from "@server/business/expenses";
import { importRows } from "@server/business/importRows";
import { describeInvoices } from "@server/business/invoices";
import { ledgerOf } from "@server/business/ledger";
import { needHere } from "@server/business/staff";
import { stopTimers } from "@server/business/timers";
import { answers } from "@server/door/answers";
import type { Firm } from "@server/store/firm";
import { checkMadeOf } from "@server/store/madeOf";
import { type clientOperations, updateClientInputSchema } from "@/contract/clients";
import type { Output, ParsedInput } from "@/contract/registry";
import { financialYearOf } from "@/rules/calendar/financialYear";

/** What a client was billed and has paid in one financial year, which is the present one unless another is named. */
export function statementOf(
  firm: Firm,
  today: string,
  { id, fy = financialYearOf(today), billingOrgId }: ParsedInput<"clients.getLedger">,
): Output<"clients.getLedger"> {
  const { id: clientId } = firm.need("clients", id);
  const account = {
    invoices: describeInvoices(firm, firm.list("invoices", { clientId }), today),
    receipts: firm.list("payments", { clientId }),
    billingOrgs: firm.names("billingOrgs"),
  };
  return { items: ledgerOf(account, { fy, billingOrgId }) };
}

export const clients = answers<typeof clientOperations>({
  "clients.list": { right: "clients:view", run: ({ firm }, query) => firm.page("clients", query) },
  "clients.get": { right: "clients:view", run: ({ firm }, { id }) => firm.need("clients", id) },
  "clients.create": {
    right: "clients:create",
    run: (request, fields) => request.firm.together(() => addClient(request, fields)),
  },
  "clients.import": {
    right: "clients:create",
    run: (request, { rows }) => importRows(request.firm, rows, (fields) => addClient(request, fields)),
  },
  "clients.update": {
    right: "clients:edit",
    run: ({ firm }, { id, madeOf, ...changes }) => {
      const before = firm.need("clients", id);
      checkMadeOf(updateClientInputSchema, madeOf, before, changes);
      needHere(firm, changes.assignedTo, before.assignedTo);
      // Neither can be emptied.
      const clientCode = changes.clientCode?.trim() || undefined;
      const currency = changes.currency || undefined;
      return firm.edit("clients", id, { ...changes, clientCode, currency });
    },
  },
  "clients.delete": {
    right: "clients:delete",
    run: ({ firm, clock }, { id }) =>
      firm.together(() => {
        const taskIds = new Set(firm.whole.list("tasks", { clientId: id }).map((task) => task.id));
        // Whoever works for him right now shall not have worked for nothing.
        stopTimers(firm, clock.now(), ({ taskId }) => firm.whole.get("tasks", taskId)?.clientId === id);
        firm.remove("clients", id);
        needPaidBack(firm, taskIds);
        return {};
      }),
  },
  "clients.getLedger": {
    right: "clients:view",
    run: ({ firm, clock }, query) => statementOf(firm, clock.today(), query),
  },
});
