import { afterEach, expect, test, vi } from "vitest";
import { validateCompany } from "./companyFields";
import {
  addDays,
  addMonths,
  daysBetween,
  expectedFYs,
  fmtD,
  fyEndFromLabel,
  fyFromDate,
  meetFy,
} from "./dates";
import { inr, num, removeFloatError, str } from "./textAndNumbers";

afterEach(() => vi.useRealTimers());

test.each([
  ["1,00,000", 100_000, "1,00,000"],
  [" 42 ", 42, "42"],
  ["1 000", 0, "0"],
  ["1e3", 1000, "1,000"],
  ["Infinity", 0, "0"],
  [undefined, 0, "0"],
  ["1234567.891", 1_234_567.891, "12,34,567.89"],
  [-1234.5, -1234.5, "-1,234.5"],
  [-0.001, -0.001, "0"],
])("%s is read as the number %s and shown as %s", (value, number, shown) => {
  expect(num(value)).toBe(number);
  expect(inr(value)).toBe(shown);
});

test("objects and lists from a damaged backup are read as empty texts", () => {
  expect([JSON.parse('{"toString":1}'), [], null, true, 0].map(str)).toEqual(["", "", "", "true", "0"]);
});

test("the floating-point error is removed from results, and all typed decimals stay", () => {
  expect([1 + 0.14, 0.1 + 0.2, 1_000_000 + 0.123456, 3 * 1.1].map(removeFloatError)).toEqual([
    1.14, 0.3, 1_000_000.123456, 3.3,
  ]);
});

test.each([
  [addDays("2024-02-28", 2), "2024-03-01"],
  [addDays("2025-01-10", -15), "2024-12-26"],
  // Date fields have such a year while the user types it.
  [addDays("0002-05-10", 30), "0002-06-09"],
  [addDays("2025-13-01", 0), "2026-01-01"],
  [addMonths("2024-01-31", 1), "2024-02-29"],
  [addMonths("2024-02-29", -12), "2023-02-28"],
  [addMonths("2024-08-31", -6), "2024-02-29"],
  [addMonths("2023-11-30", 3), "2024-02-29"],
  [daysBetween("2024-03-01", "2024-02-28"), -2],
  [daysBetween("", "2024-02-28") > 30, false],
  [fmtD("2024-09-05"), "05 Sep 2024"],
  [fmtD("soon"), "soon"],
  [fyFromDate("2025-03-31"), "2024-25"],
  [fyFromDate("1999-04-01"), "1999-00"],
  [meetFy({ type: "AGM", date: "2025-09-30" }), "2024-25"],
  [meetFy({ type: "Board Meeting", date: "2025-09-30" }), "2025-26"],
  [fyEndFromLabel("2024 – 2025"), "2025-03-31"],
  [fyEndFromLabel("FY 2024-25"), ""],
])("calculates and formats dates and financial years: %s", (found, expected) => {
  expect(found).toBe(expected);
});

test.each([
  ["2020-02-10", "2025-07-01", 5, "2021-03-31", "2025-03-31"],
  ["2020-11-10", "2025-03-31", 4, "2021-03-31", "2024-03-31"],
  ["1985-06-01", "2025-07-01", 30, "1996-03-31", "2025-03-31"],
])(
  "a company incorporated on %s has on %s completed %i financial years: the first ended on %s, the last on %s",
  (incDate, now, count, first, last) => {
    vi.setSystemTime(new Date(`${now}T12:00:00`));
    const ends = expectedFYs({ company: { incDate }, all: () => [] });
    expect([ends.length, ends[0], ends.at(-1)]).toEqual([count, first, last]);
  },
);

const company = { name: "Silk House", cin: " u15490mh2019ptc123456 ", kind: "Private Limited" };
test.each([
  [{}, undefined],
  [{ name: " ", cin: "" }, "name"],
  [{ cin: "U15490MH2019PTC12345" }, "cin"],
  [{ mobile: "+91 71234-56789" }, undefined],
  [{ mobile: "917123456789" }, undefined],
  [{ mobile: "5123456789" }, "mobile"],
  [{ website: "silk.house/about" }, undefined],
  [{ website: "silk house" }, "website"],
  [{ email: "a@b.c" }, "email"],
])("validating a company with %o reports the field %s", (values, field) => {
  expect(validateCompany({ ...company, ...values })?.field).toBe(field);
});
