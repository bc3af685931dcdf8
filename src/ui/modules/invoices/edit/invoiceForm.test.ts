import { expect, test } from "vitest";
import { periodOptionsFor } from "@/rules/invoices/linePeriods";
import { mergeStoredChanges } from "@/ui/records/mergeStoredChanges";
import { lineChangesForFrequency, lineChangesForYear, lineFrequencyOf, toEditorLine } from "./invoiceForm";

const stored = {
  id: "1",
  description: "GST Return",
  quantity: 1,
  price: 1250,
  amount: 1250,
  total: 1250,
  sortOrder: 0,
};

test.each([
  ["2026-02", 2025, "Monthly", "Feb 2026"],
  ["2025-Q4", 2025, "Quarterly", "Q4 (Jan-Mar 2026)"],
  ["2024-H2", 2024, "Half Yearly", "H2 (Oct 2024-Mar 2025)"],
  ["2025", 2025, "Yearly", "FY 2025-26"],
  ["N/A", undefined, "One-Time", "N/A - One-Time"],
])(
  "the form selects the year, frequency and period of a line with the period key %s",
  (servicePeriodKey, year, frequency, label) => {
    const line = toEditorLine({ ...stored, servicePeriodKey });
    expect([line.fyYear, lineFrequencyOf(line)]).toEqual([year, frequency]);
    const periodOptions = periodOptionsFor(line.fyYear ?? 2026, frequency);
    expect(periodOptions.find(({ value }) => value === servicePeriodKey)?.label).toBe(label);
  },
);

test("selecting another frequency or year also selects its first period", () => {
  const line = toEditorLine({ ...stored, servicePeriodKey: "2025" });
  const quarterly = { ...line, ...lineChangesForFrequency(2025, "Quarterly") };
  expect(quarterly).toMatchObject({ servicePeriodKey: "2025-Q1", complianceFrequency: "Quarterly" });
  expect(lineChangesForYear(quarterly, 2026)).toEqual({ fyYear: 2026, servicePeriodKey: "2026-Q1" });
});

test("only a line without a service, task, HSN/SAC code and tax rate is a reimbursement", () => {
  const opened = [{}, { taxRatePercent: 18 }, { hsnSac: "998231" }, { serviceId: "2" }, { taskId: "3" }].map(
    (fields) => toEditorLine({ ...stored, ...fields }).isReimbursement,
  );
  expect(opened).toEqual([true, false, false, false, false]);
});

test("a price that was saved without an answer causes no conflict, although it has also changed the line's totals", () => {
  const formValues = (price: number) => ({ lineItems: [toEditorLine({ ...stored, price })] });
  const latestStored = { lineItems: [toEditorLine({ ...stored, price: 1400, amount: 1400, total: 1652 })] };
  const form = { before: formValues(1250), values: formValues(1500), unanswered: [formValues(1400)] };
  expect(mergeStoredChanges(form, latestStored).conflicts).toEqual([]);
});
