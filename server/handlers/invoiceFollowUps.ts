import { defineHandlers } from "@server/api/defineHandlers";
import { checkDates } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import type { InvoiceFollowUp, invoiceFollowUpOperations } from "@/contract/invoiceFollowUps";

/** Follow-ups have no audit log of their own, so their changes are in the log of their invoice. */
function logFollowUp(
  firm: Firm,
  { invoiceId, dueDate }: InvoiceFollowUp,
  happened: string,
  summaryVerb: string,
): void {
  const invoice = firm.getOrThrow("invoices", invoiceId);
  const summary = `${summaryVerb} the follow-up of ${invoice.documentNumber} for ${dueDate}`;
  firm.log("invoices", invoice, { happened, summary });
}

export const invoiceFollowUps = defineHandlers<typeof invoiceFollowUpOperations>({
  "invoiceFollowUps.list": {
    right: "invoices:view",
    run: ({ firm }, { invoiceId }) => {
      firm.getOrThrow("invoices", invoiceId);
      return { items: firm.list("invoiceFollowUps", { invoiceId }) };
    },
  },
  "invoiceFollowUps.create": {
    right: "invoices:edit",
    run: ({ firm }, fields) => {
      checkDates({ dueDate: fields.dueDate });
      return firm.runInTransaction(() => {
        const followUp = firm.add("invoiceFollowUps", { ...fields, completed: false });
        logFollowUp(firm, followUp, "followUpCreated", "scheduled");
        return followUp;
      });
    },
  },
  "invoiceFollowUps.setCompleted": {
    right: "invoices:edit",
    run: ({ firm }, { id, completed }) =>
      firm.runInTransaction(() => {
        const before = firm.getOrThrow("invoiceFollowUps", id);
        const followUp = firm.edit("invoiceFollowUps", id, { completed });
        if (before.completed === completed) return followUp;
        if (completed) logFollowUp(firm, followUp, "followUpCompleted", "completed");
        else logFollowUp(firm, followUp, "followUpReopened", "reopened");
        return followUp;
      }),
  },
  "invoiceFollowUps.delete": {
    right: "invoices:edit",
    run: ({ firm }, { id }) =>
      firm.runInTransaction(() => {
        logFollowUp(firm, firm.remove("invoiceFollowUps", id), "followUpDeleted", "deleted");
        return {};
      }),
  },
});
