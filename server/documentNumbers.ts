import { randomUUID } from "node:crypto";
import { financialYearOf } from "@/ui/modules/services/rules/schedule";
import type { Firm } from "./firm";

const PREFIX = { invoice: "INV", proforma: "PI", receipt: "RCP" } as const;

/** The law takes no longer number on a tax invoice. */
const LONGEST = 16;

const twoDigits = (number: number) => String(number % 100).padStart(2, "0");

interface Issued {
  billingOrgId: string;
  kind: keyof typeof PREFIX;
  /** The day that it is dated on. */
  day: string;
}

/** The next number of an organisation's documents of one kind in a financial year: "INV-26-27-0001". */
export function nextDocumentNumber(firm: Firm, { billingOrgId, kind, day }: Issued): string {
  const year = financialYearOf(day);
  const series = `${billingOrgId} ${kind} ${year}`;
  const known = firm.whole.find("documentSeries", { series });
  const last = (known?.last ?? 0) + 1;
  firm.whole.write("documentSeries", { id: known?.id ?? randomUUID(), series, last });

  const own = kind === "invoice" ? firm.need("billingOrgs", billingOrgId).invoicePrefix : undefined;
  const number = `-${twoDigits(year)}-${twoDigits(year + 1)}-${String(last).padStart(4, "0")}`;
  // It becomes a file's name as well.
  const prefix = own?.replace(/[^A-Za-z0-9]/g, "") || PREFIX[kind];
  return prefix.slice(0, LONGEST - number.length) + number;
}
