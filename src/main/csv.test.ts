import { expect, test } from "vitest";
import { detectCsvDelimiter, mapCsvField, readCsv } from "./csv";

const read = (text: string) => readCsv(new TextEncoder().encode(text)).filter((row) => row.some(Boolean));

test.each([
  ["a;b;c\nx,y", ";"],
  ["a,b;c;d", ";"],
  ["a,b;c", ","],
  ["Clients\na\tb", "\t"],
  ['"Mehta, Rao";x', ";"],
  ["a", ","],
])("%j is separated by %j", (text, delimiter) => expect(detectCsvDelimiter(text)).toBe(delimiter));

test("only what looks like a number becomes one", () => {
  const values = { "": undefined, TRUE: true, " 42 ": 42, "-3.5": -3.5, "0": 0 };
  for (const [field, value] of Object.entries(values)) expect(mapCsvField(field)).toBe(value);
  const texts = ["0042", "12E3", "+919820012345", "0x1F", "1,000", "1.50", "Infinity", "true", " ", "-0"];
  for (const text of [...texts, "12345678901234567890"]) expect(mapCsvField(text)).toBe(text);
});

test("quotation marks hold separators, line breaks and themselves", () => {
  expect(read('\ufeffName;Note\r\n"Rao; ""Sons""";"two\nlines"\r\n\r\n5" pipe;"open\r\nx;')).toEqual([
    ["Name", "Note"],
    ['Rao; "Sons"', "two\nlines"],
    ['5" pipe', '"open'],
    ["x", undefined],
  ]);
  const long = "a,\n".repeat(2_000_000);
  expect(read(`"${long}"`)).toEqual([[long]]);
});
