import { expect, test } from "vitest";
import { marked, toCsv } from "./exports";

test("what a spreadsheet would take apart stands in quotes", () => {
  const table = [
    ["Client", "Amount"],
    ['Rao "Silk", Mysuru', 1250.5],
    ["Two\nlines", "₹ 5"],
  ];
  expect(toCsv(table)).toBe('Client,Amount\n"Rao ""Silk"", Mysuru",1250.5\n"Two\nlines",₹ 5');
});

test.each([
  ['=HYPERLINK("http://x.in")', `"'=HYPERLINK(""http://x.in"")"`],
  ["@SUM(A1)", "'@SUM(A1)"],
  ["-2+cmd|' /C calc'!A0", "'-2+cmd|' /C calc'!A0"],
  ["+91 98200 12345", "+91 98200 12345"],
  ["-1,250.50", '"-1,250.50"'],
  [-1250.5, "-1250.5"],
  ["a=b", "a=b"],
])("%j is written as %s, which no spreadsheet computes", (cell, written) => {
  expect(toCsv([[cell]])).toBe(written);
});

test("only what has letters beyond ASCII begins with a mark", () => {
  expect(marked("Client,Fee\nRao,5")).toBe("Client,Fee\nRao,5");
  expect(marked("Client\nसेठ")).toBe("\ufeffClient\nसेठ");
});
