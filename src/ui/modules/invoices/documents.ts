import type { InvoiceDocumentType, InvoiceStatus } from "@/contract/choices/invoices";
import type { BadgeVariant } from "@/ui/kit/Badge";

export const DOCUMENT_LABEL: Record<InvoiceDocumentType, string> = {
  proforma: "Proforma",
  invoice: "Invoice",
};

export const STATUS_LABEL: Record<InvoiceStatus, string> = {
  draft: "Draft",
  sent: "Sent",
  partially_paid: "Partially Paid",
  paid: "Paid",
  overdue: "Overdue",
  converted: "Converted",
};

export const STATUS_VARIANT: Record<InvoiceStatus, BadgeVariant> = {
  draft: "neutral",
  sent: "info",
  partially_paid: "warning",
  paid: "success",
  overdue: "danger",
  converted: "neutral",
};
