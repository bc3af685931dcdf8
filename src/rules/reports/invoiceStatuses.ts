import type { InvoiceStatus } from "@/contract/constants/invoices";
import type { Invoice } from "@/contract/invoices";
import { financialYearOf } from "@/rules/calendar/financialYear";

const GROUPS = [
  { label: "Paid", hue: "green", statuses: ["paid"] },
  { label: "Partially Paid", hue: "teal", statuses: ["partially_paid"] },
  { label: "Pending", hue: "amber", statuses: ["sent", "draft"] },
  { label: "Overdue", hue: "red", statuses: ["overdue"] },
] as const satisfies { label: string; hue: string; statuses: InvoiceStatus[] }[];

type CountedInvoice = Pick<Invoice, "documentType" | "status" | "issueDate" | "billingOrgId">;

/** The number of invoices with each status in a financial year, and their share in percent. Proformas don't count. */
export function invoiceStatusSummary(
  invoices: readonly CountedInvoice[],
  financialYear: number,
  billingOrgId?: string,
) {
  const countedInvoices = invoices.filter(
    (invoice) =>
      invoice.documentType === "invoice" &&
      financialYearOf(invoice.issueDate) === financialYear &&
      (!billingOrgId || invoice.billingOrgId === billingOrgId),
  );
  return GROUPS.map(({ label, hue, statuses }) => {
    const count = countedInvoices.filter(({ status }) => statuses.some((one) => one === status)).length;
    return { label, hue, count, percent: Math.round((count / (countedInvoices.length || 1)) * 1000) / 10 };
  });
}
