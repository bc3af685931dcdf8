import { expect, test } from "vitest";
import { decodeText, detectCsvDelimiter, mapCsvField, readCsv } from "./csv";

const readFilledRows = (text: string) =>
  [...readCsv(new TextEncoder().encode(text))].map(([, row]) => row).filter((row) => row.some(Boolean));

test.each([
  ["a;b;c\nx,y", ";"],
  ["a,b;c;d", ";"],
  ["a,b;c", ","],
  ["Clients\na\tb", "\t"],
  ['"Mehta, Rao";x', ";"],
  ["a", ","],
])("%j is separated by %j", (text, delimiter) => expect(detectCsvDelimiter(text)).toBe(delimiter));

test('a first line such as "sep=;" sets the delimiter and counts as a row', () => {
  const bytes = new TextEncoder().encode("sep=;\r\nName;Fee, Tax, Total\r\n");
  expect([...readCsv(bytes)][0]).toEqual([2, ["Name", "Fee, Tax, Total"]]);
});

test("a field becomes a number only if the number is written the same way", () => {
  const values = {
    "": undefined,
    TRUE: true,
    " 42 ": 42,
    "-3.5": -3.5,
    "0": 0,
    '="0042"': "0042",
    '=""': undefined,
  };
  for (const [field, value] of Object.entries(values)) expect(mapCsvField(field)).toBe(value);
  const texts = ["0042", "12E3", "+919820012345", "0x1F", "1,000", "1.50", "Infinity", "true", " ", "-0"];
  for (const text of [...texts, "12345678901234567890"]) expect(mapCsvField(text)).toBe(text);
});

test("a quoted field can contain delimiters, line breaks and quotation marks", () => {
  expect(
    readFilledRows('\ufeffName;Note\r\n"Rao; ""Sons""";"two\nlines"\r\n\r\n5" pipe;"open\r\nx;'),
  ).toEqual([
    ["Name", "Note"],
    ['Rao; "Sons"', "two\nlines"],
    ['5" pipe', '"open'],
    ["x", undefined],
  ]);
  const long = "a,\n".repeat(2_000_000);
  expect(readFilledRows(`"${long}"`)).toEqual([[long]]);
});

test.each([
  ["UTF-8", "सेठ – ₹", new TextEncoder().encode("सेठ – ₹")],
  ["UTF-16 (little-endian)", "सेठ", Buffer.from("\ufeffसेठ", "utf16le")],
  ["UTF-16 (big-endian)", "सेठ", Buffer.from("\ufeffसेठ", "utf16le").swap16()],
  ["Windows-1252", "D’Souza – Café €", Buffer.from("D\x92Souza \x96 Caf\xe9 \x80", "latin1")],
])("decodes %s", (_, text, bytes) => expect(decodeText(bytes)).toBe(text));
