import { expect, test } from "vitest";
import { toCsv } from "./exports";

test("what a spreadsheet would take apart stands in quotes", () => {
  const table = [
    ["Client", "Amount"],
    ['Rao "Silk", Mysuru', 1250.5],
    ["Two\nlines", "₹ 5"],
  ];
  expect(toCsv(table)).toBe('Client,Amount\r\n"Rao ""Silk"", Mysuru",1250.5\r\n"Two\nlines",₹ 5');
});
