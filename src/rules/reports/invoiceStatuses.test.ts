import { expect, test } from "vitest";
import { invoiceStatusSummary } from "./invoiceStatuses";

test("a year's invoices are counted by status, for one billing organisation or all", () => {
  const invoice = {
    documentType: "invoice",
    status: "paid",
    issueDate: "2027-03-31",
    billingOrgId: "a",
  } as const;
  const invoices = [
    invoice,
    { ...invoice, status: "draft" },
    { ...invoice, status: "sent", billingOrgId: "b" },
    { ...invoice, documentType: "proforma" },
    { ...invoice, issueDate: "2027-04-01" },
  ] as const;
  const summary = (...part: [number, string?]) =>
    invoiceStatusSummary(invoices, ...part).map(({ count, percent }) => `${count} · ${percent}%`);
  expect(summary(2026)).toEqual(["1 · 33.3%", "0 · 0%", "2 · 66.7%", "0 · 0%"]);
  expect(summary(2026, "b")).toEqual(["0 · 0%", "0 · 0%", "1 · 100%", "0 · 0%"]);
  expect(summary(2020)).toEqual(["0 · 0%", "0 · 0%", "0 · 0%", "0 · 0%"]);
});
