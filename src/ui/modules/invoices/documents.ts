import type { InvoiceDocumentType } from "@/contract/choices/invoices";

export const DOCUMENT_LABEL: Record<InvoiceDocumentType, string> = {
  proforma: "Proforma",
  invoice: "Invoice",
};
