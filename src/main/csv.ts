import type { CellValue } from "@/bridge/channels";

/** The rows of a csv file, with a gap for each empty field. */
export function readCsv(bytes: Uint8Array): (CellValue | undefined)[][] {
  // The decoder drops the mark that some programs put before the text.
  const text = new TextDecoder().decode(bytes);
  const delimiter = detectCsvDelimiter(text.slice(0, 8192));
  // A text in quotation marks, in which two stand for one, then what comes up to the field's end.
  const field = new RegExp(`(?:"([^"]*(?:""[^"]*)*)")?([^${delimiter}\\n]*?)(${delimiter}|\\r?\\n|$)`, "gy");
  const rows: (CellValue | undefined)[][] = [[]];
  for (const [, quoted = "", plain, end] of text.matchAll(field)) {
    rows.at(-1)!.push(mapCsvField(quoted.replaceAll('""', '"') + plain));
    if (end !== delimiter) rows.push([]);
  }
  return rows;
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

/** Only what looks the same as a number becomes one: 0042, 12E3 and +919820012345 are codes, not amounts. */
export function mapCsvField(field: string): CellValue | undefined {
  if (field === "") return undefined;
  if (field === "TRUE") return true;
  if (field === "FALSE") return false;
  const number = Number(field);
  return Number.isFinite(number) && String(number) === field.trim() ? number : field;
}
