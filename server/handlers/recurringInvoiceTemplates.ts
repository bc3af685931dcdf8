import { defineHandlers } from "@server/api/defineHandlers";
import { checkBankAccount, createBankAccountFinder } from "@server/business/billingOrgs";
import { checkLineItems } from "@server/business/invoices";
import { createInvoiceIfDue, createNextInvoice, nextFutureRunDate } from "@server/business/recurringInvoices";
import { checkDates } from "@server/store/clock";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { Refusal, refuseField } from "@server/store/refusal";
import type { RecurringInvoiceRecord } from "@server/store/tables/invoices";
import {
  type RecurringInvoiceTemplate,
  type recurringInvoiceTemplateOperations,
  updateRecurringInvoiceTemplateInputSchema,
} from "@/contract/recurringInvoiceTemplates";

/** If two users create an invoice from the same template within this time, they mean the same invoice. */
const SAME_INVOICE_SECONDS = 10;

function createTemplateDescriber(firm: Firm): (template: RecurringInvoiceRecord) => RecurringInvoiceTemplate {
  const findBankAccount = createBankAccountFinder(firm);
  return ({ dayOfMonth, issued, ...template }) => ({ ...template, bankAccountId: findBankAccount(template) });
}

/**
 * Returns the stored fields for a run date that the user has entered. Refuses past dates, for which invoices would be
 * created immediately.
 */
function toStoredRunDate(nextRunDate: string, today: string) {
  checkDates({ nextRunDate });
  if (nextRunDate < today)
    refuseField("nextRunDate", "This day is in the past. Choose today or a later day.");
  return { nextRunDate, dayOfMonth: Number(nextRunDate.slice(8)) };
}

export const recurringInvoiceTemplates = defineHandlers<typeof recurringInvoiceTemplateOperations>({
  "recurringInvoiceTemplates.list": {
    right: "invoices:view",
    run: ({ firm }, filter) => ({
      items: firm.list("recurringInvoiceTemplates", filter).map(createTemplateDescriber(firm)),
    }),
  },
  "recurringInvoiceTemplates.get": {
    right: "invoices:view",
    run: ({ firm }, { id }) =>
      createTemplateDescriber(firm)(firm.getOrThrow("recurringInvoiceTemplates", id)),
  },
  "recurringInvoiceTemplates.create": {
    right: "invoices:create",
    run: ({ firm, clock }, fields) => {
      const runDate = toStoredRunDate(fields.nextRunDate, clock.today());
      checkBankAccount(firm, fields);
      checkLineItems(firm, fields.lineItemsTemplate);
      return firm.runInTransaction(() => {
        const template = firm.add("recurringInvoiceTemplates", { ...fields, ...runDate });
        return createTemplateDescriber(firm)(createInvoiceIfDue(firm, template, clock.today()));
      });
    },
  },
  "recurringInvoiceTemplates.update": {
    right: "invoices:edit",
    run: ({ firm, clock }, { id, madeOf, ...changes }) => {
      const today = clock.today();
      const before = firm.getOrThrow("recurringInvoiceTemplates", id);
      checkEditConflict(
        updateRecurringInvoiceTemplateInputSchema,
        madeOf,
        createTemplateDescriber(firm)(before),
      );
      const { nextRunDate = before.nextRunDate, lineItemsTemplate, bankAccountId } = changes;
      const isRunDateChanged = nextRunDate !== before.nextRunDate;
      const after = {
        ...before,
        ...changes,
        bankAccountId:
          bankAccountId === undefined ? createTemplateDescriber(firm)(before).bankAccountId : bankAccountId,
        ...(isRunDateChanged && toStoredRunDate(nextRunDate, today)),
      };
      checkBankAccount(firm, after, before);
      if (lineItemsTemplate) checkLineItems(firm, lineItemsTemplate, before.lineItemsTemplate);
      if (after.active && !before.active) after.nextRunDate = nextFutureRunDate(after, today);
      return firm.runInTransaction(() => {
        const template = firm.edit("recurringInvoiceTemplates", id, after);
        return createTemplateDescriber(firm)(createInvoiceIfDue(firm, template, today));
      });
    },
  },
  "recurringInvoiceTemplates.delete": {
    right: "invoices:delete",
    run: ({ firm }, { id }) => {
      firm.remove("recurringInvoiceTemplates", id);
      return { id };
    },
  },
  "recurringInvoiceTemplates.generateNow": {
    right: "invoices:create",
    run: ({ firm, caller, clock }, { templateId }) => {
      const template = firm.getEditableOrThrow("recurringInvoiceTemplates", templateId);
      const lastIssued = template.issued;
      if (
        lastIssued &&
        lastIssued.by !== caller.id &&
        lastIssued.at > clock.secondsFromNow(-SAME_INVOICE_SECONDS)
      ) {
        const memberName = firm.nameOf("staff", lastIssued.by);
        throw new Refusal(
          "conflict",
          `${memberName} has just generated ${lastIssued.documentNumber} from this recurring invoice.`,
        );
      }
      const issued = { by: caller.id, at: clock.now() };
      const { id: invoiceId, documentNumber } = createNextInvoice(firm, template, clock.today(), issued);
      return { invoiceId, documentNumber };
    },
  },
});
