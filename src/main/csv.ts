import type { CellValue } from "@/bridge/channels";
import { type Cells, MAX_CELLS, type NumberedRows, SpreadsheetTooLargeError } from "./sheet";

/** The characters 0x80 to 0x9F of Windows-1252. Node's "latin1" turns these bytes into control characters. */
const WINDOWS_1252 = "€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ";

/** Decodes UTF-8, UTF-16 or Windows-1252, in which many programs still save CSV files. */
export function decodeText(bytes: Uint8Array): string {
  // The byte order mark tells the encoding. TextDecoder removes it.
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder("utf-16be").decode(bytes);
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    const text = Buffer.from(bytes).toString("latin1");
    return text.replace(/[\x80-\x9f]/g, (character) => WINDOWS_1252[character.charCodeAt(0) - 0x80]);
  }
}

export function* readCsv(bytes: Uint8Array): NumberedRows {
  const text = decodeText(bytes);
  // A first line such as "sep=;" tells spreadsheet programs the delimiter.
  const [delimiterLine = "", namedDelimiter] = /^sep=([,;\t])\r?\n/i.exec(text) ?? [];
  const delimiter = namedDelimiter ?? detectCsvDelimiter(text.slice(0, 8192));
  // Groups: a quoted text in which "" is one quotation mark, an unquoted text, and the delimiter or line end.
  const field = new RegExp(`(?:"([^"]*(?:""[^"]*)*)")?([^${delimiter}\\n]*?)(${delimiter}|\\r?\\n|$)`, "gy");
  let rowNumber = delimiterLine ? 2 : 1;
  let row: Cells = [];
  for (const [, quoted = "", plain, end] of text.slice(delimiterLine.length).matchAll(field)) {
    if (row.push(mapCsvField(quoted.replaceAll('""', '"') + plain)) > MAX_CELLS)
      throw new SpreadsheetTooLargeError();
    if (end === delimiter) continue;
    yield [rowNumber++, row];
    row = [];
  }
}

/** Returns the most frequent of comma, semicolon and tab in the first line that has any of them. */
export function detectCsvDelimiter(text: string): string {
  const counts = { ",": 0, ";": 0, "\t": 0 };
  let quoted = false;
  for (const character of text) {
    if (character === '"') quoted = !quoted;
    else if (quoted) continue;
    else if (character in counts) counts[character as keyof typeof counts]++;
    else if (/[\r\n]/.test(character) && Object.values(counts).some(Boolean)) break;
  }
  const [[delimiter]] = Object.entries(counts).sort(([, one], [, other]) => other - one);
  return delimiter;
}

/** A field such as ="0042", which spreadsheets read as a text and not as a number. */
const TEXT_FORMULA = /^="(.*)"$/s;

/** A field becomes a number only if that is written the same way: 0042, 12E3 and +919820012345 stay texts. */
export function mapCsvField(field: string): CellValue | undefined {
  const [, formulaText] = TEXT_FORMULA.exec(field) ?? [];
  if (formulaText !== undefined) return formulaText.replaceAll('""', '"') || undefined;
  if (field === "") return undefined;
  if (field === "TRUE") return true;
  if (field === "FALSE") return false;
  const number = Number(field);
  return Number.isFinite(number) && String(number) === field.trim() ? number : field;
}
