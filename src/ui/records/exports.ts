type Cell = string | number;

const quoted = (cell: Cell): string => `"${String(cell).replaceAll('"', '""')}"`;
const quotedIfNeeded = (cell: Cell): string => (/[",\r\n]/.test(String(cell)) ? quoted(cell) : String(cell));

/** A table as CSV text, its first row being the headings. */
export const toCsv = (table: readonly (readonly Cell[])[]): string =>
  table.map((row) => row.map(quotedIfNeeded).join(",")).join("\r\n");

/** The same with every cell in quotes. */
export const toQuotedCsv = (table: readonly (readonly Cell[])[]): string =>
  table.map((row) => row.map(quoted).join(",")).join("\r\n");

/** Saves CSV text where the user wants it. False when he changed his mind. */
export function exportCsv(csv: string, fileName: string): Promise<boolean> {
  const bytes = Array.from(new TextEncoder().encode(csv), (byte) => String.fromCharCode(byte));
  return window.api.saveExportedFile({
    defaultFileName: fileName,
    base64Data: btoa(bytes.join("")),
    filterName: "CSV",
    filterExtensions: ["csv"],
  });
}

interface Sheet {
  /** The first row holds the headings. */
  table: Cell[][];
  sheetName: string;
  fileName: string;
  /** Above the headings. */
  title?: string;
}

/** Saves a table as a workbook of one sheet where the user wants it. False when he changed his mind. */
export const exportXlsx = ({ table, sheetName, fileName, title }: Sheet): Promise<boolean> => {
  const [headers = [], ...rows] = table;
  return window.api.exportAttendanceGrid({
    defaultFileName: fileName,
    sheetName,
    title,
    headers: headers.map(String),
    rows,
  });
};
