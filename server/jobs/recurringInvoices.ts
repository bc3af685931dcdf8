import { setImmediate } from "node:timers/promises";
import { listDisabledModules } from "@server/api/rights";
import { isActiveClient } from "@server/business/clients";
import { createNextInvoice, nextFutureRunDate } from "@server/business/recurringInvoices";
import type { DailyJob } from "./daily";

/**
 * Issues the invoices that are due by today, also those of days on which the server was off. A firm that has switched off
 * the module bills nothing meanwhile, and nobody bills a client who is inactive.
 */
export const recurringInvoices: DailyJob = {
  at: "00:00",
  run: async ({ clock }, firm) => {
    const today = clock.today();
    const isOff = listDisabledModules(firm).has("invoices");
    for (const { id } of firm.list("recurringInvoiceTemplates")) {
      for (;;) {
        // Others may change or delete it between two invoices.
        const template = firm.get("recurringInvoiceTemplates", id);
        if (!template?.active || template.nextRunDate > today) break;
        if (isOff || !isActiveClient(firm, template.clientId)) {
          firm.write("recurringInvoiceTemplates", {
            ...template,
            nextRunDate: nextFutureRunDate(template, today),
          });
          break;
        }
        createNextInvoice(firm, template, template.nextRunDate);
        await setImmediate();
      }
    }
  },
};
