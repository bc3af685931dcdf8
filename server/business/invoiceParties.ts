import { isDeepStrictEqual } from "node:util";
import type { Firm } from "@server/store/firm";
import { normalizeRecord } from "@server/store/normalizeRecord";
import type { InvoicePartiesRecord } from "@server/store/tables/invoices";
import { type Invoice, invoicePartiesSchema } from "@/contract/invoices";

/** The current seller, client and bank account of a document, even if they were deleted. */
function readCurrentParties(
  firm: Firm,
  { id, billingOrgId, clientId, bankAccountId = "" }: Invoice,
): InvoicePartiesRecord {
  const seller = firm.getIncludingDeleted("billingOrgs", billingOrgId);
  const parties = invoicePartiesSchema.parse({
    seller,
    client: firm.getIncludingDeleted("clients", clientId),
    account: firm.getIncludingDeleted("bankAccounts", bankAccountId),
  });
  return normalizeRecord("invoiceParties", { ...parties, id, invoiceId: id, logo: seller?.logo });
}

/**
 * The seller, client and bank account to show on a document: the current ones for a draft, else those stored when it
 * was issued.
 */
export const partiesOnDocument = (firm: Firm, invoice: Invoice): InvoicePartiesRecord =>
  firm.unrestricted.get("invoiceParties", invoice.id) ?? readCurrentParties(firm, invoice);

/** Stores the parties of issued documents, and removes those of documents that are drafts again. */
export function storePartiesOfIssuedInvoices({ unrestricted }: Firm, invoices: readonly Invoice[]): void {
  for (const invoice of invoices) {
    const isStored = unrestricted.get("invoiceParties", invoice.id) !== undefined;
    if (invoice.status === "draft") {
      if (isStored) unrestricted.deletePermanently("invoiceParties", invoice.id);
    } else if (!isStored) unrestricted.write("invoiceParties", readCurrentParties(unrestricted, invoice));
  }
}

/** Replaces the stored parties of an issued document with the current ones. */
export function replaceStoredInvoiceParties(firm: Firm, invoice: Invoice): void {
  const { unrestricted } = firm;
  const storedParties = unrestricted.get("invoiceParties", invoice.id);
  const latestParties = readCurrentParties(unrestricted, invoice);
  if (!storedParties || isDeepStrictEqual(storedParties, latestParties)) return;
  unrestricted.write("invoiceParties", latestParties);
  const summary = `updated the seller, client and bank account on ${invoice.documentNumber}`;
  firm.log("invoices", unrestricted.getOrThrow("invoices", invoice.id), {
    happened: "partiesRenewed",
    summary,
  });
}
