import { expect, test } from "vitest";
import { toCsv, withByteOrderMark } from "./exports";

test("cells with delimiters, quotes or line breaks are quoted", () => {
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
])("%j is written as %s, so that no spreadsheet runs it as a formula", (cell, written) => {
  expect(toCsv([[cell]])).toBe(written);
});

test("only text with non-ASCII letters gets a byte order mark", () => {
  expect(withByteOrderMark("Client,Fee\nRao,5")).toBe("Client,Fee\nRao,5");
  expect(withByteOrderMark("Client\nसेठ")).toBe("\ufeffClient\nसेठ");
});
