import { dayAfter } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import type { InvoiceRecord, RecurringInvoiceRecord } from "@server/store/tables/invoices";
import type { RecurringInvoiceFrequency } from "@/contract/choices/recurringInvoiceTemplates";
import { isActive } from "./clients";
import { addInvoice } from "./invoices";

const MONTHS: Record<RecurringInvoiceFrequency, number> = {
  monthly: 1,
  quarterly: 3,
  half_yearly: 6,
  yearly: 12,
};
const DAYS_TO_PAY = 15;

type Schedule = Pick<RecurringInvoiceRecord, "nextRunDate" | "frequency" | "dayOfMonth">;

/** The same day of the month a period later, or that month's last one: after 28 February comes 31 March again. */
export function runAfter({ nextRunDate, frequency, dayOfMonth }: Schedule): string {
  const [year, month] = nextRunDate.split("-").map(Number);
  const next = month - 1 + MONTHS[frequency];
  const lastDay = new Date(Date.UTC(year, next + 1, 0)).getUTCDate();
  return new Date(Date.UTC(year, next, Math.min(dayOfMonth, lastDay))).toISOString().slice(0, 10);
}

/** Its next day that isn't over: none of the periods is billed in which it was off. */
export function resumedOn(template: Schedule, today: string): string {
  let { nextRunDate } = template;
  while (nextRunDate < today) nextRunDate = runAfter({ ...template, nextRunDate });
  return nextRunDate;
}

/** Issues what a template has due today, and answers how it stands then. The job of the night has been by already. */
export function issueIfDue(
  { whole }: Firm,
  template: RecurringInvoiceRecord,
  today: string,
): RecurringInvoiceRecord {
  const isDue = template.active && template.nextRunDate <= today;
  if (!isDue || !isActive(whole, template.clientId)) return template;
  issueNext(whole, template, today);
  return whole.need("recurringInvoiceTemplates", template.id);
}

/** Issues a template's next invoice as a draft, and moves the template on. */
export function issueNext(
  firm: Firm,
  template: RecurringInvoiceRecord,
  issueDate: string,
  issued?: Omit<NonNullable<RecurringInvoiceRecord["issued"]>, "documentNumber">,
): InvoiceRecord {
  return firm.together(() => {
    const { billingOrgId, clientId, bankAccountId, note, lineItemsTemplate } = template;
    const fields = {
      documentType: "invoice",
      billingOrgId,
      clientId,
      bankAccountId,
      note,
      lineItems: lineItemsTemplate,
      issueDate,
      dueDate: dayAfter(issueDate, DAYS_TO_PAY),
    } as const;
    const invoice = addInvoice(firm, fields, firm.ownerOf("recurringInvoiceTemplates", template));
    const { documentNumber } = invoice;
    firm.whole.write("recurringInvoiceTemplates", {
      ...template,
      nextRunDate: runAfter(template),
      issued: issued && { ...issued, documentNumber },
    });
    return invoice;
  });
}
