import { checkAccount, openAccounts } from "@server/business/billingOrgs";
import { checkLines } from "@server/business/invoices";
import { issueIfDue, issueNext, resumedOn } from "@server/business/recurringInvoices";
import { answers } from "@server/door/answers";
import { checkDays } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import { checkMadeOf } from "@server/store/madeOf";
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
  const accountOf = openAccounts(firm);
  return ({ dayOfMonth, issued, ...template }) => ({ ...template, bankAccountId: accountOf(template) });
}

/** A typed day, with what is kept of it. Past periods would be billed at once. */
function startingOn(nextRunDate: string, today: string) {
  checkDays({ nextRunDate });
  if (nextRunDate < today) refuseField("nextRunDate", "This day is over. Choose today or a later one.");
  return { nextRunDate, dayOfMonth: Number(nextRunDate.slice(8)) };
}

export const recurringInvoiceTemplates = answers<typeof recurringInvoiceTemplateOperations>({
  "recurringInvoiceTemplates.list": {
    right: "invoices:view",
    run: ({ firm }, where) => ({ items: firm.list("recurringInvoiceTemplates", where).map(describe(firm)) }),
  },
  "recurringInvoiceTemplates.get": {
    right: "invoices:view",
    run: ({ firm }, { id }) => describe(firm)(firm.need("recurringInvoiceTemplates", id)),
  },
  "recurringInvoiceTemplates.create": {
    right: "invoices:create",
    run: ({ firm, clock }, fields) => {
      const start = startingOn(fields.nextRunDate, clock.today());
      checkAccount(firm, fields);
      checkLines(firm, fields.lineItemsTemplate);
      return firm.together(() => {
        const template = firm.add("recurringInvoiceTemplates", { ...fields, ...start });
        return describe(firm)(issueIfDue(firm, template, clock.today()));
      });
    },
  },
  "recurringInvoiceTemplates.update": {
    right: "invoices:edit",
    run: ({ firm, clock }, { id, madeOf, ...changes }) => {
      const today = clock.today();
      const before = firm.need("recurringInvoiceTemplates", id);
      checkMadeOf(updateRecurringInvoiceTemplateInputSchema, madeOf, describe(firm)(before));
      const { nextRunDate = before.nextRunDate, lineItemsTemplate, bankAccountId } = changes;
      const isTyped = nextRunDate !== before.nextRunDate;
      const after = {
        ...before,
        ...changes,
        bankAccountId: bankAccountId === undefined ? describe(firm)(before).bankAccountId : bankAccountId,
        ...(isTyped && startingOn(nextRunDate, today)),
      };
      checkAccount(firm, after, before);
      if (lineItemsTemplate) checkLines(firm, lineItemsTemplate, before.lineItemsTemplate);
      if (after.active && !before.active) after.nextRunDate = resumedOn(after, today);
      return firm.together(() => {
        const template = firm.edit("recurringInvoiceTemplates", id, after);
        return describe(firm)(issueIfDue(firm, template, today));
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
      const template = firm.needCovered("recurringInvoiceTemplates", templateId);
      const last = template.issued;
      if (last && last.by !== caller.id && last.at > clock.in(-SAME_MOMENT_SECONDS)) {
        const who = firm.nameOf("staff", last.by);
        throw new Refusal("conflict", `${who} has just issued ${last.documentNumber} from it.`);
      }
      const issued = { by: caller.id, at: clock.now() };
      const { id: invoiceId, documentNumber } = issueNext(firm, template, clock.today(), issued);
      return { invoiceId, documentNumber };
    },
  },
});
