import { defineHandlers } from "@server/api/defineHandlers";
import { addClient } from "@server/business/clients";
import { checkNoUnpaidExpenses } from "@server/business/expenses";
import { importRows } from "@server/business/importRows";
import { describeInvoices } from "@server/business/invoices";
import { buildLedger } from "@server/business/ledger";
import { checkStillInFirm } from "@server/business/staff";
import { stopTimers } from "@server/business/timers";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { type clientOperations, updateClientInputSchema } from "@/contract/clients";
import type { Output, ParsedInput } from "@/contract/registry";
import { financialYearOf } from "@/rules/calendar/financialYear";

/** A client's invoices and payments in one financial year, by default the current one. */
export function getClientLedger(
  firm: Firm,
  today: string,
  { id, fy = financialYearOf(today), billingOrgId }: ParsedInput<"clients.getLedger">,
): Output<"clients.getLedger"> {
  const { id: clientId } = firm.getOrThrow("clients", id);
  const accountData = {
    invoices: describeInvoices(firm, firm.list("invoices", { clientId }), today),
    receipts: firm.list("payments", { clientId }),
    billingOrgs: firm.namesById("billingOrgs"),
  };
  return { items: buildLedger(accountData, { fy, billingOrgId }) };
}

export const clients = defineHandlers<typeof clientOperations>({
  "clients.list": { right: "clients:view", run: ({ firm }, query) => firm.page("clients", query) },
  "clients.get": { right: "clients:view", run: ({ firm }, { id }) => firm.getOrThrow("clients", id) },
  "clients.create": {
    right: "clients:create",
    run: (request, fields) => request.firm.runInTransaction(() => addClient(request, fields)),
  },
  "clients.import": {
    right: "clients:create",
    run: (request, { rows }) => importRows(request.firm, rows, (fields) => addClient(request, fields)),
  },
  "clients.update": {
    right: "clients:edit",
    run: ({ firm }, { id, madeOf, ...changes }) => {
      const before = firm.getOrThrow("clients", id);
      checkEditConflict(updateClientInputSchema, madeOf, before, changes);
      checkStillInFirm(firm, changes.assignedTo, before.assignedTo);
      // An empty client code or currency leaves the stored one unchanged.
      const clientCode = changes.clientCode?.trim() || undefined;
      const currency = changes.currency || undefined;
      return firm.edit("clients", id, { ...changes, clientCode, currency });
    },
  },
  "clients.delete": {
    right: "clients:delete",
    run: ({ firm, clock }, { id }) =>
      firm.runInTransaction(() => {
        const taskIds = new Set(firm.unrestricted.list("tasks", { clientId: id }).map((task) => task.id));
        // Logs the time of running timers before the client is deleted.
        stopTimers(
          firm,
          clock.now(),
          ({ taskId }) => firm.unrestricted.get("tasks", taskId)?.clientId === id,
        );
        firm.remove("clients", id);
        checkNoUnpaidExpenses(firm, taskIds);
        return {};
      }),
  },
  "clients.getLedger": {
    right: "clients:view",
    run: ({ firm, clock }, query) => getClientLedger(firm, clock.today(), query),
  },
});
