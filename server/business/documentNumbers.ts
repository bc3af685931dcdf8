import { randomUUID } from "node:crypto";
import type { Firm } from "@server/store/firm";
import { refuseField } from "@server/store/refusal";
import { financialYearOf } from "@/rules/calendar/financialYear";

const DEFAULT_PREFIXES = { invoice: "INV", proforma: "PI", receipt: "RCP" } as const;

/** The most characters that the law allows in the number of a tax invoice. */
const MAX_NUMBER_LENGTH = 16;

const twoDigits = (number: number) => String(number % 100).padStart(2, "0");

// Document numbers are also used as file names.
const keepLettersAndDigits = (prefix = "") => prefix.replace(/[^A-Za-z0-9]/g, "");

const MAX_PREFIX_LENGTH = MAX_NUMBER_LENGTH - "-26-27-0001".length;

/**
 * Refuses prefixes that proformas or receipts use. Also refuses long ones, because two of them could be the same once
 * they are cut.
 */
export function checkInvoicePrefix(invoicePrefix: string | undefined): void {
  const prefix = keepLettersAndDigits(invoicePrefix).toUpperCase();
  if (prefix.length > MAX_PREFIX_LENGTH) {
    refuseField(
      "invoicePrefix",
      `The prefix can have at most ${MAX_PREFIX_LENGTH} letters and digits. Shorten ${prefix}.`,
    );
  }
  if (prefix !== DEFAULT_PREFIXES.proforma && prefix !== DEFAULT_PREFIXES.receipt) return;
  const others = prefix === DEFAULT_PREFIXES.proforma ? "proformas" : "receipts";
  refuseField(
    "invoicePrefix",
    `The numbers of ${others} already start with ${prefix}. Choose another prefix for invoices.`,
  );
}

interface DocumentToNumber {
  billingOrgId: string;
  kind: keyof typeof DEFAULT_PREFIXES;
  /** The date on the document, such as "2027-01-05". */
  day: string;
}

const isSameIgnoringCase = (one: string, other: string) =>
  one.trim().toUpperCase() === other.trim().toUpperCase();

interface BusinessIdentity {
  gstin?: string;
  legalName?: string;
}

/**
 * Compares GSTINs, or names if one has no GSTIN. Ids can differ, because a deleted billing organisation may have been
 * added again.
 */
const isSameBusiness = (one: BusinessIdentity, other: BusinessIdentity = {}): boolean =>
  one.gstin && other.gstin
    ? isSameIgnoringCase(one.gstin, other.gstin)
    : isSameIgnoringCase(one.legalName ?? "", other.legalName ?? "");

/**
 * The next number for a prefix and financial year, such as "INV-26-27-0001". Billing organisations that have or had the
 * same GSTIN or name share one series, so no number is used twice.
 */
export function nextDocumentNumber(firm: Firm, { billingOrgId, kind, day }: DocumentToNumber): string {
  const orgs = firm.detailsById("billingOrgs", "gstin", "legalName", "invoicePrefix");
  const { invoicePrefix, gstin, legalName } = orgs.get(billingOrgId) ?? {};
  const year = financialYearOf(day);
  const yearPart = `-${twoDigits(year)}-${twoDigits(year + 1)}-`;
  const prefix = (kind === "invoice" && keepLettersAndDigits(invoicePrefix)) || DEFAULT_PREFIXES[kind];
  const series = prefix.slice(0, MAX_PREFIX_LENGTH) + yearPart;
  const currentSeries = { series, billingOrgId, gstin, legalName };

  const matchingSeries = firm.unrestricted.list("documentSeries", { series });
  const sameBusinessSeries = matchingSeries.filter(
    (each) =>
      each.billingOrgId === billingOrgId ||
      isSameBusiness(currentSeries, each) ||
      isSameBusiness(currentSeries, orgs.get(each.billingOrgId)),
  );
  const nextNumber = Math.max(0, ...sameBusinessSeries.map((each) => each.last)) + 1;
  const existingSeries = matchingSeries.find(
    (each) => each.billingOrgId === billingOrgId && each.gstin === gstin && each.legalName === legalName,
  );
  firm.unrestricted.write("documentSeries", {
    id: existingSeries?.id ?? randomUUID(),
    ...currentSeries,
    last: nextNumber,
  });
  const number = yearPart + String(nextNumber).padStart(4, "0");
  return prefix.slice(0, MAX_NUMBER_LENGTH - number.length) + number;
}
