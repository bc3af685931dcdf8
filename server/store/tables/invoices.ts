import type { KeptFile } from "@server/store/files";
import { invoiceFollowUpSchema } from "@/contract/invoiceFollowUps";
import { type Invoice, type InvoiceParties, invoiceSchema } from "@/contract/invoices";
import { type InvoiceTaskLink, invoiceTaskLinkSchema } from "@/contract/invoiceTaskLinks";
import { type InvoiceUserLink, invoiceUserLinkSchema } from "@/contract/invoiceUserLinks";
import { type Payment, paymentSchema } from "@/contract/payments";
import {
  type RecurringInvoiceTemplate,
  recurringInvoiceTemplateSchema,
} from "@/contract/recurringInvoiceTemplates";
import { own, shownAs, table } from "./table";

type Names = "clientName" | "billingOrgName";

/** What follows from payments, mails and the day is worked out at each read. */
export interface InvoiceRecord extends Omit<Invoice, Names | "status" | "amountPaid" | "balance"> {
  /** When the client first got it. Until then it is a draft. */
  sentAt?: string;
  /** The tasks that its lines bill. */
  taskIds: string[];
  /** Those that it had elsewhere, by organisation and financial year. */
  numbers?: Readonly<Record<string, string>>;
}

export interface PaymentRecord extends Omit<Payment, Names | "unallocatedAmount"> {
  /** The documents that it settles. */
  invoiceIds: string[];
}

export interface RecurringInvoiceRecord extends RecurringInvoiceTemplate {
  /** The day that was typed. Short months end before it. */
  dayOfMonth: number;
  /** What somebody has issued from it before its day. */
  issued?: { by: string; at: string; documentNumber: string };
}

/** What a document that is out says of its parties. It has the document's id, since there is only one. */
export interface SaidParties extends InvoiceParties {
  id: string;
  invoiceId: string;
  /** The seller's, on paper. */
  logo?: KeptFile;
}

/** The numbers that one organisation has given under one GSTIN and name. */
interface DocumentSeries {
  id: string;
  /** What they begin with: "INV-26-27-". */
  series: string;
  billingOrgId: string;
  gstin?: string;
  legalName?: string;
  /** It is never given out again, whatever becomes of its document. */
  last: number;
}

/**
 * Invoices and receipts are the firm's books: they stay when their client is deleted. Links and follow-ups stand in their
 * invoice's own log.
 */
export const invoiceTables = {
  invoices: table(shownAs<InvoiceRecord>(invoiceSchema), {
    of: { clientId: "clients" },
    outlives: true,
    refers: { billingOrgId: "billingOrgs" },
    portal: "own",
    noun: "invoice",
    name: "documentNumber",
    find: ["billingOrgId", "documentType", "convertedFromProformaId", "issueDate"],
    lists: ["taskIds"],
    order: "-createdAt",
    resource: "invoices",
  }),
  invoiceParties: table(own<SaidParties>(), {
    of: { invoiceId: "invoices" },
    noun: null,
    order: "invoiceId",
    resource: "invoices",
  }),
  invoiceTaskLinks: table(shownAs<Omit<InvoiceTaskLink, "taskName">>(invoiceTaskLinkSchema), {
    of: { invoiceId: "invoices", taskId: "tasks" },
    noun: null,
    order: "createdAt",
    resource: "invoice-task-links",
  }),
  invoiceUserLinks: table(
    shownAs<Omit<InvoiceUserLink, "userName" | "userInitials">>(invoiceUserLinkSchema),
    {
      of: { invoiceId: "invoices" },
      refers: { userId: "staff" },
      noun: null,
      order: "createdAt",
      resource: "invoice-user-links",
    },
  ),
  invoiceFollowUps: table(invoiceFollowUpSchema, {
    of: { invoiceId: "invoices" },
    noun: null,
    order: "dueDate",
    resource: "invoice-follow-ups",
  }),
  payments: table(shownAs<PaymentRecord>(paymentSchema), {
    of: { clientId: "clients" },
    outlives: true,
    refers: { billingOrgId: "billingOrgs" },
    portal: "own",
    noun: "receipt",
    name: "documentNumber",
    find: ["billingOrgId", "paymentDate"],
    lists: ["invoiceIds"],
    order: "-createdAt",
    resource: "payments",
  }),
  recurringInvoiceTemplates: table(shownAs<RecurringInvoiceRecord>(recurringInvoiceTemplateSchema), {
    of: { clientId: "clients", billingOrgId: "billingOrgs" },
    noun: "recurring invoice",
    find: ["frequency"],
    order: "-createdAt",
    resource: "recurring-invoice-templates",
  }),
  documentSeries: table(own<DocumentSeries>(), {
    noun: null,
    find: ["series"],
    order: "series",
    resource: null,
  }),
};
