import type { InvoiceStatus } from "@/contract/constants/invoices";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";

const STATUS_BADGES: Record<InvoiceStatus, [label: string, variant: BadgeVariant]> = {
  draft: ["Draft", "neutral"],
  sent: ["Sent", "info"],
  partially_paid: ["Partially Paid", "warning"],
  paid: ["Paid", "success"],
  overdue: ["Overdue", "danger"],
  converted: ["Converted", "neutral"],
};

export const invoiceStatusLabel = (status: InvoiceStatus): string => STATUS_BADGES[status][0];

/** The badge of the invoices module. Other modules use other colours for some statuses. */
export function InvoiceStatusBadge({ status }: { status: InvoiceStatus }) {
  const [label, variant] = STATUS_BADGES[status];
  return <Badge variant={variant}>{label}</Badge>;
}
