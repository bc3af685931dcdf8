import { expect, test } from "vitest";
import { documentTotals, halfTax, halfTaxRate, lineAmounts, splitInProportion, totalInWords } from "./money";

test.each([
  // Quantity, price, tax rate, amount, tax, total.
  [2, 1250, 18, 2500, 450, 2950],
  [3, 99.9, 18, 299.7, 53.95, 353.65],
  [1, 99.99, 18, 99.99, 18, 117.99],
  [3, 333.335, undefined, 1000, 0, 1000],
  [1, 1.005, 0, 1, 0, 1],
  [0, 500, 18, 0, 0, 0],
])("%s × ₹%s with %s percent tax is %s + %s = %s", (quantity, price, taxRatePercent, amount, tax, total) => {
  expect(lineAmounts({ quantity, price, taxRatePercent })).toEqual({ amount, tax, total });
});

test("a document's totals are the sums of its rounded lines", () => {
  const line = { quantity: 1, price: 0.1, taxRatePercent: 5 };
  expect(documentTotals([line, { ...line, price: 0.2 }, { quantity: 1, price: 33.335 }])).toEqual({
    subTotal: 33.64,
    taxTotal: 0.02,
    totalPayable: 33.66,
  });
});

test.each([
  // A cost of ₹1,000 for a task that was billed with ₹3,000 and ₹1,000.
  [1000, [3000, 1000], [750, 250]],
  [100, [1, 1, 1], [33.33, 33.33, 33.34]],
  [0.03, [5, 5, 5, 5, 5], [0, 0, 0, 0, 0.03]],
  [1e11, [1e11, 2e11], [33_333_333_333.33, 66_666_666_666.67]],
  [700, [0, 0], [0, 700]],
  [700, [50], [700]],
])("₹%s split in the proportion %j is %j", (rupees, parts, shares) => {
  expect(splitInProportion(rupees, parts)).toEqual(shares);
});

test("tax is shown as two equal halves, with a rate if all lines have the same", () => {
  expect([450, 180.05, 0.01].map(halfTax)).toEqual([225, 90.03, 0.01]);
  const rates = (...all: (number | undefined)[]) =>
    halfTaxRate(all.map((taxRatePercent) => ({ taxRatePercent })));
  expect([rates(18, undefined, 0, 18), rates(18, 12), rates(undefined)]).toEqual([9, undefined, undefined]);
});

test.each([
  [0.49, "Zero"],
  [0.5, "One"],
  [20, "Twenty"],
  [110, "One Hundred Ten"],
  [1001, "One Thousand One"],
  [1180.5, "One Thousand One Hundred Eighty One"],
  [12_34_567, "Twelve Lakh Thirty Four Thousand Five Hundred Sixty Seven"],
  [1_23_45_678, "One Crore Twenty Three Lakh Forty Five Thousand Six Hundred Seventy Eight"],
  [1999_00_00_000, "Nineteen Hundred Ninety Nine Crore"],
  [2000_00_00_000, "Two Thousand Crore"],
  [1_23_456_00_00_100, "One Lakh Twenty Three Thousand Four Hundred Fifty Six Crore One Hundred"],
])("₹%s in words is %s", (rupees, words) => {
  expect(totalInWords(rupees)).toBe(`INR ${words} Only`);
});
