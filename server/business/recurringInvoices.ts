import { dayAfter } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import type { InvoiceRecord, RecurringInvoiceRecord } from "@server/store/tables/invoices";
import type { RecurringInvoiceFrequency } from "@/contract/constants/recurringInvoiceTemplates";
import { isActiveClient } from "./clients";
import { addInvoice } from "./invoices";

const MONTHS_PER_PERIOD: Record<RecurringInvoiceFrequency, number> = {
  monthly: 1,
  quarterly: 3,
  half_yearly: 6,
  yearly: 12,
};
const DAYS_TO_PAY = 15;

type Schedule = Pick<RecurringInvoiceRecord, "nextRunDate" | "frequency" | "dayOfMonth">;

/** The run date one period later. In a shorter month it is the last day: 28 February is followed by 31 March. */
export function followingRunDate({ nextRunDate, frequency, dayOfMonth }: Schedule): string {
  const [year, month] = nextRunDate.split("-").map(Number);
  const next = month - 1 + MONTHS_PER_PERIOD[frequency];
  const lastDay = new Date(Date.UTC(year, next + 1, 0)).getUTCDate();
  return new Date(Date.UTC(year, next, Math.min(dayOfMonth, lastDay))).toISOString().slice(0, 10);
}

/** The first run date that isn't in the past. Periods in which the template was off are never billed. */
export function nextFutureRunDate(template: Schedule, today: string): string {
  let { nextRunDate } = template;
  while (nextRunDate < today) nextRunDate = followingRunDate({ ...template, nextRunDate });
  return nextRunDate;
}

/**
 * Creates a template's invoice if it is due today, because the nightly job has already run. Returns the updated
 * template.
 */
export function createInvoiceIfDue(
  { unrestricted }: Firm,
  template: RecurringInvoiceRecord,
  today: string,
): RecurringInvoiceRecord {
  const isDue = template.active && template.nextRunDate <= today;
  if (!isDue || !isActiveClient(unrestricted, template.clientId)) return template;
  createNextInvoice(unrestricted, template, today);
  return unrestricted.getOrThrow("recurringInvoiceTemplates", template.id);
}

/** Creates a template's next invoice as a draft, and sets the template's next run date. */
export function createNextInvoice(
  firm: Firm,
  template: RecurringInvoiceRecord,
  issueDate: string,
  issued?: Omit<NonNullable<RecurringInvoiceRecord["issued"]>, "documentNumber">,
): InvoiceRecord {
  return firm.runInTransaction(() => {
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
    const invoice = addInvoice(firm, fields, firm.getOwnerId("recurringInvoiceTemplates", template));
    const { documentNumber } = invoice;
    firm.unrestricted.write("recurringInvoiceTemplates", {
      ...template,
      nextRunDate: followingRunDate(template),
      issued: issued && { ...issued, documentNumber },
    });
    return invoice;
  });
}
