type Cell = string | number;

/**
 * Text that a spreadsheet would run as a formula. A plus or minus sign starts a formula only if letters follow.
 * Otherwise the text is an amount or a phone number.
 */
const FORMULA = /^(?:[=@]|[+-].*\p{L})/su;

const escapeFormula = (cell: Cell): string =>
  typeof cell === "string" && FORMULA.test(cell) ? `'${cell}` : String(cell);
const quoteText = (text: string): string => `"${text.replaceAll('"', '""')}"`;
const quoteCell = (cell: Cell): string => quoteText(escapeFormula(cell));
const quoteCellIfNeeded = (cell: Cell): string =>
  /[",\r\n]/.test(escapeFormula(cell)) ? quoteCell(cell) : escapeFormula(cell);

/** Converts a table to CSV. The first row has the headings. */
export const toCsv = (table: readonly (readonly Cell[])[]): string =>
  table.map((row) => row.map(quoteCellIfNeeded).join(",")).join("\n");

/** Like `toCsv`, but with quotes around every cell. */
export const toQuotedCsv = (table: readonly (readonly Cell[])[], lineEnd = "\r\n"): string =>
  table.map((row) => row.map(quoteCell).join(",")).join(lineEnd);

/** In bytes. `String.fromCharCode` fails with too many arguments. */
const CHUNK_SIZE = 32_768;

export function textToBase64(text: string): string {
  const bytes = new TextEncoder().encode(text);
  let letters = "";
  for (let at = 0; at < bytes.length; at += CHUNK_SIZE) {
    letters += String.fromCharCode(...bytes.subarray(at, at + CHUNK_SIZE));
  }
  return btoa(letters);
}

/** Also removes a byte order mark at the beginning. */
export const base64ToText = (base64: string): string =>
  new TextDecoder().decode(Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0)));

/**
 * Excel on Windows needs a byte order mark to read non-ASCII letters correctly. Other text has none, because some
 * programs can't handle it.
 */
export const withByteOrderMark = (csv: string): string => (/[^\0-\x7f]/.test(csv) ? `\ufeff${csv}` : csv);

/** Saves CSV text in a place that the user chooses. Returns false if the user cancels. */
export const exportCsv = (csv: string, fileName: string): Promise<boolean> =>
  window.api.saveExportedFile({
    defaultFileName: fileName,
    base64Data: textToBase64(withByteOrderMark(csv)),
    filterName: "CSV",
    filterExtensions: ["csv"],
  });

interface Sheet {
  /** The first row has the headings. */
  table: Cell[][];
  sheetName: string;
  fileName: string;
  /** Shown above the headings. */
  title?: string;
}

/**
 * Sending this many rows to the main process takes a few milliseconds. Thousands at the same time would block the
 * window.
 */
const ROWS_PER_CALL = 1000;

/** Saves a table as an Excel file, in a place that the user chooses. Returns false if the user cancels. */
export const exportXlsx = async ({ table, sheetName, fileName, title }: Sheet): Promise<boolean> => {
  const [headers = [], ...rows] = table;
  const sheetId = crypto.randomUUID();
  while (rows.length > ROWS_PER_CALL) await window.api.addSheetRows(sheetId, rows.splice(0, ROWS_PER_CALL));
  return window.api.exportAttendanceGrid({
    sheetId,
    defaultFileName: fileName,
    sheetName,
    title,
    headers: headers.map(String),
    rows,
  });
};
