type Cell = string | number;

/** What spreadsheets would compute, or even run. Signs before digits alone are amounts and telephone numbers. */
const FORMULA = /^(?:[=@]|[+-].*\p{L})/su;

const written = (cell: Cell): string =>
  typeof cell === "string" && FORMULA.test(cell) ? `'${cell}` : String(cell);
const inQuotes = (text: string): string => `"${text.replaceAll('"', '""')}"`;
const quoted = (cell: Cell): string => inQuotes(written(cell));
const quotedIfNeeded = (cell: Cell): string =>
  /[",\r\n]/.test(written(cell)) ? quoted(cell) : written(cell);

/** A table as CSV text, its first row being the headings. */
export const toCsv = (table: readonly (readonly Cell[])[]): string =>
  table.map((row) => row.map(quotedIfNeeded).join(",")).join("\n");

/** The same with every cell in quotes. */
export const toQuotedCsv = (table: readonly (readonly Cell[])[], lineEnd = "\r\n"): string =>
  table.map((row) => row.map(quoted).join(",")).join(lineEnd);

/** So many bytes become letters at once: more arguments than that no call takes. */
const PART = 32_768;

/** A text as files travel: its bytes in base64. */
export function textToBase64(text: string): string {
  const bytes = new TextEncoder().encode(text);
  let letters = "";
  for (let at = 0; at < bytes.length; at += PART) {
    letters += String.fromCharCode(...bytes.subarray(at, at + PART));
  }
  return btoa(letters);
}

/** The text of a file. The mark that some programs put before it is left out. */
export const base64ToText = (base64: string): string =>
  new TextDecoder().decode(Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0)));

/** Excel on Windows reads letters beyond ASCII only below a mark that tells of them. Other programs may stumble over it. */
export const marked = (csv: string): string => (/[^\0-\x7f]/.test(csv) ? `\ufeff${csv}` : csv);

/** Saves CSV text where the user wants it. False when he changed his mind. */
export const exportCsv = (csv: string, fileName: string): Promise<boolean> =>
  window.api.saveExportedFile({
    defaultFileName: fileName,
    base64Data: textToBase64(marked(csv)),
    filterName: "CSV",
    filterExtensions: ["csv"],
  });

interface Sheet {
  /** The first row holds the headings. */
  table: Cell[][];
  sheetName: string;
  fileName: string;
  /** Above the headings. */
  title?: string;
}

/** So many rows leave the page within a few milliseconds. Thousands at once would hold it up. */
const ROWS_AT_ONCE = 1000;

/** Saves a table as a workbook of one sheet where the user wants it. False when he changed his mind. */
export const exportXlsx = async ({ table, sheetName, fileName, title }: Sheet): Promise<boolean> => {
  const [headers = [], ...rows] = table;
  const sheetId = crypto.randomUUID();
  while (rows.length > ROWS_AT_ONCE) await window.api.addSheetRows(sheetId, rows.splice(0, ROWS_AT_ONCE));
  return window.api.exportAttendanceGrid({
    sheetId,
    defaultFileName: fileName,
    sheetName,
    title,
    headers: headers.map(String),
    rows,
  });
};
