import type { InvoiceStatus } from "@/contract/constants/invoices";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";

const STATUSES: Record<InvoiceStatus, [label: string, variant: BadgeVariant]> = {
  draft: ["Draft", "neutral"],
  sent: ["Sent", "info"],
  partially_paid: ["Partially Paid", "warning"],
  paid: ["Paid", "success"],
  overdue: ["Overdue", "danger"],
  converted: ["Converted", "neutral"],
};

export const invoiceStatusLabel = (status: InvoiceStatus): string => STATUSES[status][0];

/** As the invoices module shows it. Other screens have their own tones. */
export function InvoiceStatusBadge({ status }: { status: InvoiceStatus }) {
  const [label, variant] = STATUSES[status];
  return <Badge variant={variant}>{label}</Badge>;
}
