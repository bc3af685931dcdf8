import { answers } from "@server/door/answers";
import type { Firm } from "@server/store/firm";
import type { RecordOf } from "@server/store/tables";
import type { InvoiceTaskLink, invoiceTaskLinkOperations } from "@/contract/invoiceTaskLinks";

const describe = (firm: Firm, link: RecordOf<"invoiceTaskLinks">): InvoiceTaskLink => ({
  ...link,
  taskName: firm.nameOf("tasks", link.taskId),
});

export const invoiceTaskLinks = answers<typeof invoiceTaskLinkOperations>({
  "invoiceTaskLinks.list": {
    right: "invoices:view",
    run: ({ firm }, { invoiceId }) => {
      firm.need("invoices", invoiceId);
      return { items: firm.list("invoiceTaskLinks", { invoiceId }).map((link) => describe(firm, link)) };
    },
  },
  "invoiceTaskLinks.add": {
    right: "invoices:edit",
    run: ({ firm }, { invoiceId, taskId }) =>
      firm.together(() => {
        const invoice = firm.needCovered("invoices", invoiceId);
        const known = firm.find("invoiceTaskLinks", { invoiceId, taskId });
        if (known) return describe(firm, known);
        // The task may be a colleague's: it doesn't change.
        firm.need("tasks", taskId);
        const link = describe(firm, firm.whole.add("invoiceTaskLinks", { invoiceId, taskId }));
        const summary = `linked the task ${link.taskName} to ${invoice.documentNumber}`;
        firm.log("invoices", invoice, { happened: "taskLinked", summary });
        return link;
      }),
  },
  "invoiceTaskLinks.remove": {
    right: "invoices:edit",
    run: ({ firm }, { id }) =>
      firm.together(() => {
        const { invoiceId, taskId } = firm.need("invoiceTaskLinks", id);
        const invoice = firm.needCovered("invoices", invoiceId);
        firm.whole.remove("invoiceTaskLinks", id);
        const summary = `unlinked the task ${firm.nameOf("tasks", taskId)} from ${invoice.documentNumber}`;
        firm.log("invoices", invoice, { happened: "taskUnlinked", summary });
        return {};
      }),
  },
});
