import type { InvoiceDocumentType } from "@/contract/constants/invoices";
import type { Invoice } from "@/contract/invoices";

type InvoiceAmounts = Pick<Invoice, "status" | "totalPayable" | "amountPaid" | "balance">;

interface InvoiceTotalCard {
  label: string;
  /** Whether the card includes a document. After a click on the card, the list shows only these documents. */
  isIncluded: (invoice: InvoiceAmounts) => boolean;
  /** The card shows the sum of these amounts. */
  getAmount: (invoice: InvoiceAmounts) => number;
}

/** The cards above the list of proformas or tax invoices. The first card includes all documents. */
export const invoiceTotalCards = (documentType: InvoiceDocumentType): InvoiceTotalCard[] => [
  {
    label: documentType === "invoice" ? "All Invoice" : "All Proforma",
    isIncluded: () => true,
    getAmount: ({ totalPayable }) => totalPayable,
  },
  {
    label: "Receivable",
    isIncluded: ({ status }) => status === "sent" || status === "overdue",
    getAmount: ({ balance }) => balance,
  },
  {
    label: "Partially Paid",
    isIncluded: ({ status }) => status === "partially_paid",
    getAmount: ({ balance }) => balance,
  },
  {
    label: documentType === "invoice" ? "Paid" : "Advance Paid",
    // The status of a converted proforma doesn't show whether the client has paid an advance for it.
    isIncluded: ({ status, amountPaid }) => (documentType === "invoice" ? status === "paid" : amountPaid > 0),
    getAmount: ({ amountPaid }) => amountPaid,
  },
];
