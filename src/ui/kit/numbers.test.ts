import { expect, test } from "vitest";
import { formatAmount, formatNumber } from "./numbers";

test("numbers have Indian digit groups, and amounts have the requested form", () => {
  expect([5112, 250000, 0, null].map((value) => formatNumber(value))).toEqual([
    "5,112",
    "2,50,000",
    "0",
    "—",
  ]);
  expect(formatAmount(1234567.5)).toBe("₹12,34,567.5");
  expect(formatAmount(1012.3456, "typed")).toBe("₹1,012.3456");
  expect(formatAmount(1234567.5, "exact")).toBe("₹12,34,567.50");
  expect(formatAmount(-1234.5, "ungrouped")).toBe("₹-1234.50");
  const forms = ["short", "whole", "typed", "exact", "ungrouped"] as const;
  expect(forms.map((form) => formatAmount(-5 * 0, form))).toEqual(["₹0", "₹0", "₹0", "₹0.00", "₹0.00"]);
  // A user may type 1e308 as a price. Multiplied, it becomes Infinity.
  for (const none of [undefined, Infinity, NaN]) expect(formatAmount(none)).toBe("—");
});
