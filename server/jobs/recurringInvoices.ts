import { setImmediate } from "node:timers/promises";
import { listDisabledModules } from "@server/api/rights";
import { isActiveClient } from "@server/business/clients";
import { createNextInvoice, nextFutureRunDate } from "@server/business/recurringInvoices";
import type { DailyJob } from "./dailyJobs";

/**
 * Creates the recurring invoices that are due today, or were due while the server was off. No invoices are created for
 * inactive clients, or while the firm has switched off the module "invoices".
 */
export const recurringInvoices: DailyJob = {
  startTime: "00:00",
  run: async ({ clock }, firm) => {
    const today = clock.today();
    const isModuleDisabled = listDisabledModules(firm).has("invoices");
    for (const { id } of firm.list("recurringInvoiceTemplates")) {
      for (;;) {
        // Read the template again, because a user may have changed or deleted it since the last invoice.
        const template = firm.get("recurringInvoiceTemplates", id);
        if (!template?.active || template.nextRunDate > today) break;
        if (isModuleDisabled || !isActiveClient(firm, template.clientId)) {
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
