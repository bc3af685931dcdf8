import { setImmediate } from "node:timers/promises";
import { issueNext } from "@server/business/recurringInvoices";
import type { DailyJob } from "./daily";

/** Issues the invoices that are due by today, also those of days on which the server was off. */
export const recurringInvoices: DailyJob = {
  at: "00:00",
  run: async ({ clock }, firm) => {
    const today = clock.today();
    for (const { id } of firm.list("recurringInvoiceTemplates")) {
      for (;;) {
        // Others may change or delete it between two invoices.
        const template = firm.get("recurringInvoiceTemplates", id);
        if (!template?.active || template.nextRunDate > today) break;
        issueNext(firm, template, template.nextRunDate);
        await setImmediate();
      }
    }
  },
};
