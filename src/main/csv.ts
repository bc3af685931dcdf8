import type { CellValue } from "@/bridge/channels";
import { type Cells, MAX_CELLS, type NumberedRows, TooLarge } from "./sheet";

/** What Windows-1252 has in the places 0x80 to 0x9F. Node's own decoder leaves control characters there. */
const WINDOWS_1252 = "€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ";

/** A text as the file's program wrote it: many save csv files in the old alphabet of Windows still. */
export function decodeText(bytes: Uint8Array): string {
  // A mark before the text names its encoding, and the decoder drops it.
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder("utf-16be").decode(bytes);
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    const text = Buffer.from(bytes).toString("latin1");
    return text.replace(/[\x80-\x9f]/g, (character) => WINDOWS_1252[character.charCodeAt(0) - 0x80]);
  }
}

/** The rows of a csv file, with a gap for each empty field. */
export function* readCsv(bytes: Uint8Array): NumberedRows {
  const text = decodeText(bytes);
  // "sep=;" above the headings tells spreadsheets what separates the columns.
  const [hint = "", named] = /^sep=([,;\t])\r?\n/i.exec(text) ?? [];
  const delimiter = named ?? detectCsvDelimiter(text.slice(0, 8192));
  // A text in quotation marks, in which two stand for one, then what comes up to the field's end.
  const field = new RegExp(`(?:"([^"]*(?:""[^"]*)*)")?([^${delimiter}\\n]*?)(${delimiter}|\\r?\\n|$)`, "gy");
  let rowNumber = hint ? 2 : 1;
  let row: Cells = [];
  for (const [, quoted = "", plain, end] of text.slice(hint.length).matchAll(field)) {
    if (row.push(mapCsvField(quoted.replaceAll('""', '"') + plain)) > MAX_CELLS) throw new TooLarge();
    if (end === delimiter) continue;
    yield [rowNumber++, row];
    row = [];
  }
}

/** The most frequent of the three in the first line that has any. */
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

/** How a csv file tells spreadsheets to keep a text as it is: ="0042". */
const KEPT_TEXT = /^="(.*)"$/s;

/** Only what looks the same as a number becomes one: 0042, 12E3 and +919820012345 are codes, not amounts. */
export function mapCsvField(field: string): CellValue | undefined {
  const [, kept] = KEPT_TEXT.exec(field) ?? [];
  if (kept !== undefined) return kept.replaceAll('""', '"') || undefined;
  if (field === "") return undefined;
  if (field === "TRUE") return true;
  if (field === "FALSE") return false;
  const number = Number(field);
  return Number.isFinite(number) && String(number) === field.trim() ? number : field;
}
