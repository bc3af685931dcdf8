import { expect, test } from "vitest";
import { gstTotals, sumGstByRate } from "./gstSummary";

test("GST is summed by rate for issued invoices, and both halves are rounded up", () => {
  const line = (amount: number, total: number, taxRatePercent?: number) => ({
    amount,
    total,
    taxRatePercent,
  });
  const invoice = { documentType: "invoice", status: "sent" } as const;
  const rows = sumGstByRate([
    { ...invoice, lineItems: [line(2500, 2950, 18), line(100, 100)] },
    { ...invoice, status: "overdue", lineItems: [line(50, 50, 0), line(0.6, 0.63, 5)] },
    { ...invoice, status: "draft", lineItems: [line(9999, 9999, 18)] },
    { ...invoice, documentType: "proforma", lineItems: [line(9999, 9999, 18)] },
  ]);
  expect(rows).toEqual([
    { id: "0%", taxable: 150, sgst: 0, cgst: 0, tax: 0, total: 150 },
    { id: "5%", taxable: 0.6, sgst: 0.02, cgst: 0.02, tax: 0.03, total: 0.63 },
    { id: "18%", taxable: 2500, sgst: 225, cgst: 225, tax: 450, total: 2950 },
  ]);
  expect(gstTotals(rows)).toEqual({
    taxable: 2650.6,
    sgst: 225.02,
    cgst: 225.02,
    tax: 450.03,
    total: 3100.63,
  });
});
