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

/**
 * An organisation with those that are the same business: a deleted one may have been entered anew. The GSTIN tells, or
 * the name where one has none.
 */
function sameBusiness(firm: Firm, billingOrgId: string): string[] {
  const orgs = firm.details("billingOrgs", "gstin", "legalName");
  const { gstin, legalName = "" } = orgs.get(billingOrgId) ?? {};
  const same = [...orgs].filter(([, org]) =>
    gstin && org.gstin ? isSameText(gstin, org.gstin) : isSameText(legalName, org.legalName),
  );
  return same.map(([id]) => id);
}

/** The next number of a business's documents of one kind in a financial year: "INV-26-27-0001". */
export function nextDocumentNumber(firm: Firm, { billingOrgId, kind, day }: Issued): string {
  const year = financialYearOf(day);
  const seriesOf = (id: string) => `${id} ${kind} ${year}`;
  const series = seriesOf(billingOrgId);
  const all = firm.whole.list("documentSeries", {
    series: new Set(sameBusiness(firm, billingOrgId).map(seriesOf)),
  });
  const last = Math.max(0, ...all.map((each) => each.last)) + 1;
  const known = all.find((each) => each.series === series);
  firm.whole.write("documentSeries", { id: known?.id ?? randomUUID(), series, last });

  const own = kind === "invoice" ? firm.need("billingOrgs", billingOrgId).invoicePrefix : undefined;
  const number = `-${twoDigits(year)}-${twoDigits(year + 1)}-${String(last).padStart(4, "0")}`;
  const prefix = inNumbers(own) || PREFIX[kind];
  return prefix.slice(0, LONGEST - number.length) + number;
}
