import { defineHandlers } from "@server/api/defineHandlers";
import type { Firm } from "@server/store/firm";
import type { RecordOf } from "@server/store/tables";
import type { InvoiceTaskLink, invoiceTaskLinkOperations } from "@/contract/invoiceTaskLinks";

const describe = (firm: Firm, link: RecordOf<"invoiceTaskLinks">): InvoiceTaskLink => ({
  ...link,
  taskName: firm.nameOf("tasks", link.taskId),
});

export const invoiceTaskLinks = defineHandlers<typeof invoiceTaskLinkOperations>({
  "invoiceTaskLinks.list": {
    right: "invoices:view",
    run: ({ firm }, { invoiceId }) => {
      firm.getOrThrow("invoices", invoiceId);
      return { items: firm.list("invoiceTaskLinks", { invoiceId }).map((link) => describe(firm, link)) };
    },
  },
  "invoiceTaskLinks.add": {
    right: "invoices:edit",
    run: ({ firm }, { invoiceId, taskId }) =>
      firm.runInTransaction(() => {
        const invoice = firm.getEditableOrThrow("invoices", invoiceId);
        const existingLink = firm.find("invoiceTaskLinks", { invoiceId, taskId });
        if (existingLink) return describe(firm, existingLink);
        // The right to see the task is enough, because the link doesn't change it.
        firm.getOrThrow("tasks", taskId);
        const link = describe(firm, firm.unrestricted.add("invoiceTaskLinks", { invoiceId, taskId }));
        const summary = `linked the task ${link.taskName} to ${invoice.documentNumber}`;
        firm.log("invoices", invoice, { happened: "taskLinked", summary });
        return link;
      }),
  },
  "invoiceTaskLinks.remove": {
    right: "invoices:edit",
    run: ({ firm }, { id }) =>
      firm.runInTransaction(() => {
        const { invoiceId, taskId } = firm.getOrThrow("invoiceTaskLinks", id);
        const invoice = firm.getEditableOrThrow("invoices", invoiceId);
        firm.unrestricted.remove("invoiceTaskLinks", id);
        const summary = `unlinked the task ${firm.nameOf("tasks", taskId)} from ${invoice.documentNumber}`;
        firm.log("invoices", invoice, { happened: "taskUnlinked", summary });
        return {};
      }),
  },
});
