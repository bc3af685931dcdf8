import { expect, test } from "vitest";
import { decodeText, detectCsvDelimiter, mapCsvField, readCsv } from "./csv";

const read = (text: string) =>
  [...readCsv(new TextEncoder().encode(text))].map(([, row]) => row).filter((row) => row.some(Boolean));

test.each([
  ["a;b;c\nx,y", ";"],
  ["a,b;c;d", ";"],
  ["a,b;c", ","],
  ["Clients\na\tb", "\t"],
  ['"Mehta, Rao";x', ";"],
  ["a", ","],
])("%j is separated by %j", (text, delimiter) => expect(detectCsvDelimiter(text)).toBe(delimiter));

test("a first line may name what separates the columns, and still counts as a row of the file", () => {
  const bytes = new TextEncoder().encode("sep=;\r\nName;Fee, Tax, Total\r\n");
  expect([...readCsv(bytes)][0]).toEqual([2, ["Name", "Fee, Tax, Total"]]);
});

test("only what looks like a number becomes one", () => {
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

test.each([
  ["UTF-8", "सेठ – ₹", new TextEncoder().encode("सेठ – ₹")],
  ["UTF-16 with its mark", "सेठ", Buffer.from("\ufeffसेठ", "utf16le")],
  ["the same, most significant byte first", "सेठ", Buffer.from("\ufeffसेठ", "utf16le").swap16()],
  ["Windows-1252", "D’Souza – Café €", Buffer.from("D\x92Souza \x96 Caf\xe9 \x80", "latin1")],
])("a text in %s is read as it was written", (_, text, bytes) => expect(decodeText(bytes)).toBe(text));
