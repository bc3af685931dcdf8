import { setImmediate } from "node:timers/promises";
import { isActive } from "@server/business/clients";
import { issueNext, resumedOn } from "@server/business/recurringInvoices";
import { modulesOff } from "@server/door/rights";
import type { DailyJob } from "./daily";

/**
 * Issues the invoices that are due by today, also those of days on which the server was off. A firm that has switched off
 * the module bills nothing meanwhile, and nobody bills a client who is inactive.
 */
export const recurringInvoices: DailyJob = {
  at: "00:00",
  run: async ({ clock }, firm) => {
    const today = clock.today();
    const isOff = modulesOff(firm).has("invoices");
    for (const { id } of firm.list("recurringInvoiceTemplates")) {
      for (;;) {
        // Others may change or delete it between two invoices.
        const template = firm.get("recurringInvoiceTemplates", id);
        if (!template?.active || template.nextRunDate > today) break;
        if (isOff || !isActive(firm, template.clientId)) {
          firm.write("recurringInvoiceTemplates", { ...template, nextRunDate: resumedOn(template, today) });
          break;
        }
        issueNext(firm, template, template.nextRunDate);
        await setImmediate();
      }
    }
  },
};
