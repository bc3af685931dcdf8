import { randomUUID } from "node:crypto";
import type { Firm } from "@server/store/firm";
import { refuseField } from "@server/store/refusal";
import { financialYearOf } from "@/rules/calendar/financialYear";

const PREFIX = { invoice: "INV", proforma: "PI", receipt: "RCP" } as const;

/** The law takes no longer number on a tax invoice. */
const LONGEST = 16;

const twoDigits = (number: number) => String(number % 100).padStart(2, "0");

// It becomes a file's name as well.
const inNumbers = (prefix = "") => prefix.replace(/[^A-Za-z0-9]/g, "");

const LONGEST_PREFIX = LONGEST - "-26-27-0001".length;

/** An organisation's invoices must not be numbered like its proformas or receipts, nor like another's by being cut. */
export function checkInvoicePrefix(invoicePrefix: string | undefined): void {
  const prefix = inNumbers(invoicePrefix).toUpperCase();
  if (prefix.length > LONGEST_PREFIX) {
    refuseField(
      "invoicePrefix",
      `A number has room for ${LONGEST_PREFIX} letters and digits before its year. Shorten ${prefix}.`,
    );
  }
  if (prefix !== PREFIX.proforma && prefix !== PREFIX.receipt) return;
  const others = prefix === PREFIX.proforma ? "proformas" : "receipts";
  refuseField(
    "invoicePrefix",
    `${prefix} begins the numbers of ${others}. Choose another prefix for invoices.`,
  );
}

interface Issued {
  billingOrgId: string;
  kind: keyof typeof PREFIX;
  /** The day that it is dated on. */
  day: string;
}

const isSameText = (one: string, other: string) => one.trim().toUpperCase() === other.trim().toUpperCase();

interface Business {
  gstin?: string;
  legalName?: string;
}

/** The GSTIN tells, or the name where one has none: a deleted organisation may have been entered anew. */
const isSameBusiness = (one: Business, other: Business = {}): boolean =>
  one.gstin && other.gstin
    ? isSameText(one.gstin, other.gstin)
    : isSameText(one.legalName ?? "", other.legalName ?? "");

/**
 * The next number of a business's documents that begin alike in a financial year: "INV-26-27-0001". What an organisation
 * has given stays taken for whoever it was then, and for itself.
 */
export function nextDocumentNumber(firm: Firm, { billingOrgId, kind, day }: Issued): string {
  const orgs = firm.details("billingOrgs", "gstin", "legalName", "invoicePrefix");
  const { invoicePrefix, gstin, legalName } = orgs.get(billingOrgId) ?? {};
  const year = financialYearOf(day);
  const years = `-${twoDigits(year)}-${twoDigits(year + 1)}-`;
  const prefix = (kind === "invoice" && inNumbers(invoicePrefix)) || PREFIX[kind];
  const series = prefix.slice(0, LONGEST_PREFIX) + years;
  const own = { series, billingOrgId, gstin, legalName };

  const all = firm.whole.list("documentSeries", { series });
  const taken = all.filter(
    (each) =>
      each.billingOrgId === billingOrgId ||
      isSameBusiness(own, each) ||
      isSameBusiness(own, orgs.get(each.billingOrgId)),
  );
  const last = Math.max(0, ...taken.map((each) => each.last)) + 1;
  const known = all.find(
    (each) => each.billingOrgId === billingOrgId && each.gstin === gstin && each.legalName === legalName,
  );
  firm.whole.write("documentSeries", { id: known?.id ?? randomUUID(), ...own, last });
  const number = years + String(last).padStart(4, "0");
  return prefix.slice(0, LONGEST - number.length) + number;
}
