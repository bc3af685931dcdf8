import type { Invoice } from "@/contract/invoices";
import { roundToPaise } from "@/contract/rupees";
import { halfTax, sumRupees } from "@/rules/invoices/money";

type TaxedInvoice = Pick<Invoice, "documentType" | "status"> & {
  lineItems: readonly Pick<Invoice["lineItems"][number], "amount" | "total" | "taxRatePercent">[];
};

/** The taxable amounts and the tax for each GST rate, in ascending order. Drafts and proformas don't count. */
export function sumGstByRate(invoices: readonly TaxedInvoice[]) {
  const sums = new Map<number, { taxable: number; tax: number }>();
  for (const { documentType, status, lineItems } of invoices) {
    if (documentType !== "invoice" || status === "draft") continue;
    for (const { taxRatePercent: rate = 0, amount, total } of lineItems) {
      const { taxable, tax } = sums.get(rate) ?? { taxable: 0, tax: 0 };
      sums.set(rate, { taxable: taxable + amount, tax: tax + total - amount });
    }
  }
  return [...sums]
    .sort(([one], [other]) => one - other)
    .map(([rate, { taxable, tax }]) => {
      // Rounds the sum first, because a floating-point error could put its half just below half a paisa.
      const half = halfTax(roundToPaise(tax));
      return {
        id: `${rate}%`,
        taxable: roundToPaise(taxable),
        sgst: half,
        cgst: half,
        tax: roundToPaise(tax),
        total: roundToPaise(taxable + tax),
      };
    });
}

export type GstRow = ReturnType<typeof sumGstByRate>[number];

export const gstTotals = (rows: readonly GstRow[]) => ({
  taxable: sumRupees(rows.map(({ taxable }) => taxable)),
  sgst: sumRupees(rows.map(({ sgst }) => sgst)),
  cgst: sumRupees(rows.map(({ cgst }) => cgst)),
  tax: sumRupees(rows.map(({ tax }) => tax)),
  total: sumRupees(rows.map(({ total }) => total)),
});
