import type { InvoiceStatus } from "@/contract/constants/invoices";
import type { Invoice } from "@/contract/invoices";
import { financialYearOf } from "@/rules/calendar/financialYear";

const GROUPS = [
  { label: "Paid", hue: "green", statuses: ["paid"] },
  { label: "Partially Paid", hue: "teal", statuses: ["partially_paid"] },
  { label: "Pending", hue: "amber", statuses: ["sent", "draft"] },
  { label: "Overdue", hue: "red", statuses: ["overdue"] },
] as const satisfies { label: string; hue: string; statuses: InvoiceStatus[] }[];

type Judged = Pick<Invoice, "documentType" | "status" | "issueDate" | "billingOrgId">;

/** How a year's tax invoices stand, with the share of each in per cent. */
export function invoiceStatusSummary(invoices: readonly Judged[], fy: number, billingOrgId?: string) {
  const counted = invoices.filter(
    (invoice) =>
      invoice.documentType === "invoice" &&
      financialYearOf(invoice.issueDate) === fy &&
      (!billingOrgId || invoice.billingOrgId === billingOrgId),
  );
  return GROUPS.map(({ label, hue, statuses }) => {
    const count = counted.filter(({ status }) => statuses.some((one) => one === status)).length;
    return { label, hue, count, percent: Math.round((count / (counted.length || 1)) * 1000) / 10 };
  });
}
