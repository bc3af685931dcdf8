import type { StoredFile } from "@server/store/files";
import { invoiceFollowUpSchema } from "@/contract/invoiceFollowUps";
import { type Invoice, type InvoiceParties, invoiceSchema } from "@/contract/invoices";
import { type InvoiceTaskLink, invoiceTaskLinkSchema } from "@/contract/invoiceTaskLinks";
import { type InvoiceUserLink, invoiceUserLinkSchema } from "@/contract/invoiceUserLinks";
import { type Payment, paymentSchema } from "@/contract/payments";
import {
  type RecurringInvoiceTemplate,
  recurringInvoiceTemplateSchema,
} from "@/contract/recurringInvoiceTemplates";
import { serverOnly, storedAs, table } from "./table";

type JoinedNames = "clientName" | "billingOrgName";

/** Without the fields that are computed when the invoice is read, from its payments and today's date. */
export interface InvoiceRecord extends Omit<Invoice, JoinedNames | "status" | "amountPaid" | "balance"> {
  /** When the invoice was first sent to the client. Until then, it is a draft. */
  sentAt?: string;
  /** The ids of the tasks in its line items. */
  taskIds: string[];
  /**
   * Earlier numbers of the invoice, by billing organisation and financial year. It gets its old number back if it
   * returns there.
   */
  numbers?: Readonly<Record<string, string>>;
}

export interface PaymentRecord extends Omit<Payment, JoinedNames | "unallocatedAmount"> {
  /** The ids of the invoices and proformas that this payment pays. */
  invoiceIds: string[];
}

export interface RecurringInvoiceRecord extends RecurringInvoiceTemplate {
  /** The day that the user entered, such as 31. In short months, the invoice is issued on the last day. */
  dayOfMonth: number;
  /** The last invoice that a user issued from the template by hand, before its date. */
  issued?: { by: string; at: string; documentNumber: string };
}

/** The seller and the client as they appear on an issued document. Has the same id as the document. */
export interface InvoicePartiesRecord extends InvoiceParties {
  id: string;
  invoiceId: string;
  /** The seller's logo on the document. */
  logo?: StoredFile;
}

/** A series of document numbers that a billing organisation has used under one GSTIN and name. */
interface DocumentSeries {
  id: string;
  /** The prefix of the numbers: "INV-26-27-". */
  series: string;
  billingOrgId: string;
  gstin?: string;
  legalName?: string;
  /** The last number that was used. It is never reused, even if its document is deleted. */
  last: number;
}

/**
 * Invoices and receipts remain when their client is deleted, because the firm must keep its accounts. Changes of links
 * and follow-ups are logged as changes of the invoice.
 */
export const invoiceTables = {
  invoices: table(storedAs<InvoiceRecord>(invoiceSchema), {
    parents: { clientId: "clients" },
    survivesParents: true,
    references: { billingOrgId: "billingOrgs" },
    portal: "own",
    noun: "invoice",
    name: "documentNumber",
    indexes: ["billingOrgId", "documentType", "convertedFromProformaId", "issueDate"],
    lists: ["taskIds"],
    order: "-createdAt",
    resource: "invoices",
  }),
  invoiceParties: table(serverOnly<InvoicePartiesRecord>(), {
    parents: { invoiceId: "invoices" },
    noun: null,
    order: "invoiceId",
    resource: "invoices",
  }),
  invoiceTaskLinks: table(storedAs<Omit<InvoiceTaskLink, "taskName">>(invoiceTaskLinkSchema), {
    parents: { invoiceId: "invoices", taskId: "tasks" },
    noun: null,
    order: "createdAt",
    resource: "invoice-task-links",
  }),
  invoiceUserLinks: table(
    storedAs<Omit<InvoiceUserLink, "userName" | "userInitials">>(invoiceUserLinkSchema),
    {
      parents: { invoiceId: "invoices" },
      references: { userId: "staff" },
      noun: null,
      order: "createdAt",
      resource: "invoice-user-links",
    },
  ),
  invoiceFollowUps: table(invoiceFollowUpSchema, {
    parents: { invoiceId: "invoices" },
    noun: null,
    order: "dueDate",
    resource: "invoice-follow-ups",
  }),
  payments: table(storedAs<PaymentRecord>(paymentSchema), {
    parents: { clientId: "clients" },
    survivesParents: true,
    references: { billingOrgId: "billingOrgs" },
    portal: "own",
    noun: "receipt",
    name: "documentNumber",
    indexes: ["billingOrgId", "paymentDate"],
    lists: ["invoiceIds"],
    order: "-createdAt",
    resource: "payments",
  }),
  recurringInvoiceTemplates: table(storedAs<RecurringInvoiceRecord>(recurringInvoiceTemplateSchema), {
    parents: { clientId: "clients", billingOrgId: "billingOrgs" },
    noun: "recurring invoice",
    indexes: ["frequency"],
    order: "-createdAt",
    resource: "recurring-invoice-templates",
  }),
  documentSeries: table(serverOnly<DocumentSeries>(), {
    noun: null,
    indexes: ["series"],
    order: "series",
    resource: null,
  }),
};
