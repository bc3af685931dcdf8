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

/** Two people who press within it mean the same invoice. */
const SAME_MOMENT_SECONDS = 10;

function describe(firm: Firm): (template: RecurringInvoiceRecord) => RecurringInvoiceTemplate {
  const accountOf = createBankAccountFinder(firm);
  return ({ dayOfMonth, issued, ...template }) => ({ ...template, bankAccountId: accountOf(template) });
}

/** A typed day, with what is kept of it. Past periods would be billed at once. */
function startingOn(nextRunDate: string, today: string) {
  checkDates({ nextRunDate });
  if (nextRunDate < today) refuseField("nextRunDate", "This day is over. Choose today or a later one.");
  return { nextRunDate, dayOfMonth: Number(nextRunDate.slice(8)) };
}

export const recurringInvoiceTemplates = defineHandlers<typeof recurringInvoiceTemplateOperations>({
  "recurringInvoiceTemplates.list": {
    right: "invoices:view",
    run: ({ firm }, where) => ({ items: firm.list("recurringInvoiceTemplates", where).map(describe(firm)) }),
  },
  "recurringInvoiceTemplates.get": {
    right: "invoices:view",
    run: ({ firm }, { id }) => describe(firm)(firm.getOrThrow("recurringInvoiceTemplates", id)),
  },
  "recurringInvoiceTemplates.create": {
    right: "invoices:create",
    run: ({ firm, clock }, fields) => {
      const start = startingOn(fields.nextRunDate, clock.today());
      checkBankAccount(firm, fields);
      checkLineItems(firm, fields.lineItemsTemplate);
      return firm.runInTransaction(() => {
        const template = firm.add("recurringInvoiceTemplates", { ...fields, ...start });
        return describe(firm)(createInvoiceIfDue(firm, template, clock.today()));
      });
    },
  },
  "recurringInvoiceTemplates.update": {
    right: "invoices:edit",
    run: ({ firm, clock }, { id, madeOf, ...changes }) => {
      const today = clock.today();
      const before = firm.getOrThrow("recurringInvoiceTemplates", id);
      checkEditConflict(updateRecurringInvoiceTemplateInputSchema, madeOf, describe(firm)(before));
      const { nextRunDate = before.nextRunDate, lineItemsTemplate, bankAccountId } = changes;
      const isTyped = nextRunDate !== before.nextRunDate;
      const after = {
        ...before,
        ...changes,
        bankAccountId: bankAccountId === undefined ? describe(firm)(before).bankAccountId : bankAccountId,
        ...(isTyped && startingOn(nextRunDate, today)),
      };
      checkBankAccount(firm, after, before);
      if (lineItemsTemplate) checkLineItems(firm, lineItemsTemplate, before.lineItemsTemplate);
      if (after.active && !before.active) after.nextRunDate = nextFutureRunDate(after, today);
      return firm.runInTransaction(() => {
        const template = firm.edit("recurringInvoiceTemplates", id, after);
        return describe(firm)(createInvoiceIfDue(firm, template, today));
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
      const last = template.issued;
      if (last && last.by !== caller.id && last.at > clock.secondsFromNow(-SAME_MOMENT_SECONDS)) {
        const who = firm.nameOf("staff", last.by);
        throw new Refusal("conflict", `${who} has just issued ${last.documentNumber} from it.`);
      }
      const issued = { by: caller.id, at: clock.now() };
      const { id: invoiceId, documentNumber } = createNextInvoice(firm, template, clock.today(), issued);
      return { invoiceId, documentNumber };
    },
  },
});
