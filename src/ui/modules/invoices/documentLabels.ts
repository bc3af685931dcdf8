import type { InvoiceDocumentType } from "@/contract/constants/invoices";

export const DOCUMENT_LABEL: Record<InvoiceDocumentType, string> = {
  proforma: "Proforma",
  invoice: "Invoice",
};
