import { isDeepStrictEqual } from "node:util";
import type { Firm } from "@server/store/firm";
import { kept } from "@server/store/kept";
import type { SaidParties } from "@server/store/tables/invoices";
import { type Invoice, invoicePartiesSchema } from "@/contract/invoices";

/** What a document would say today. It names also who was deleted since. */
function partiesToday(firm: Firm, { id, billingOrgId, clientId, bankAccountId = "" }: Invoice): SaidParties {
  const seller = firm.recall("billingOrgs", billingOrgId);
  const parties = invoicePartiesSchema.parse({
    seller,
    client: firm.recall("clients", clientId),
    account: firm.recall("bankAccounts", bankAccountId),
  });
  return kept("invoiceParties", { ...parties, id, invoiceId: id, logo: seller?.logo });
}

/** What a document says of seller, client and account: of this day while it is a draft, and then what it went out with. */
export const partiesOf = (firm: Firm, invoice: Invoice): SaidParties =>
  firm.whole.get("invoiceParties", invoice.id) ?? partiesToday(firm, invoice);

/** Keeps what documents say from when they are out, until they are drafts again. */
export function keepParties({ whole }: Firm, invoices: readonly Invoice[]): void {
  for (const invoice of invoices) {
    const isKept = whole.get("invoiceParties", invoice.id) !== undefined;
    if (invoice.status === "draft") {
      if (isKept) whole.forget("invoiceParties", invoice.id);
    } else if (!isKept) whole.write("invoiceParties", partiesToday(whole, invoice));
  }
}

/** Lets a document that is out say what holds today. */
export function renewParties(firm: Firm, invoice: Invoice): void {
  const { whole } = firm;
  const before = whole.get("invoiceParties", invoice.id);
  const today = partiesToday(whole, invoice);
  if (!before || isDeepStrictEqual(before, today)) return;
  whole.write("invoiceParties", today);
  const summary = `brought seller, client and account on ${invoice.documentNumber} up to date`;
  firm.log("invoices", whole.need("invoices", invoice.id), { happened: "partiesRenewed", summary });
}
