import { expect, test } from "vitest";
import { clientGroupFigures } from "./clientGroupFigures";

test("a group's outstanding amount is the unpaid part of its invoices, without drafts and proformas", () => {
  const invoice = { documentType: "invoice", status: "sent", balance: 0.1 } as const;
  const invoices = [
    invoice,
    { ...invoice, status: "partially_paid", balance: 0.2 } as const,
    { ...invoice, status: "paid", balance: 0 } as const,
    { ...invoice, status: "draft", balance: 500 } as const,
    { ...invoice, documentType: "proforma", balance: 700 } as const,
  ];
  expect(clientGroupFigures([], invoices, "2027-01-05")).toMatchObject({
    outstandingAmount: 0.3,
    unpaidInvoiceCount: 2,
  });
});
