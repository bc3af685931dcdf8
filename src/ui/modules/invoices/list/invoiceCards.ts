import type { InvoiceDocumentType } from "@/contract/constants/invoices";
import type { Invoice } from "@/contract/invoices";

type Money = Pick<Invoice, "status" | "totalPayable" | "amountPaid" | "balance">;

interface InvoiceCard {
  label: string;
  /** Which documents it counts, and lists when it is pressed. */
  counts: (invoice: Money) => boolean;
  /** What it adds up of them. */
  amount: (invoice: Money) => number;
}

/** What the cards above the list of one kind of document say. The first counts all of them. */
export const invoiceCards = (documentType: InvoiceDocumentType): InvoiceCard[] => [
  {
    label: documentType === "invoice" ? "All Invoice" : "All Proforma",
    counts: () => true,
    amount: ({ totalPayable }) => totalPayable,
  },
  {
    label: "Receivable",
    counts: ({ status }) => status === "sent" || status === "overdue",
    amount: ({ balance }) => balance,
  },
  {
    label: "Partially Paid",
    counts: ({ status }) => status === "partially_paid",
    amount: ({ balance }) => balance,
  },
  {
    label: documentType === "invoice" ? "Paid" : "Advance Paid",
    // What came in for a proforma stays an advance, also once it was converted.
    counts: ({ status, amountPaid }) => (documentType === "invoice" ? status === "paid" : amountPaid > 0),
    amount: ({ amountPaid }) => amountPaid,
  },
];
