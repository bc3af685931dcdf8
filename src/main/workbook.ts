import type { CellValue, ParsedSpreadsheet, Requests } from "@/bridge/channels";
import { readCsv } from "./csv";
import { type Cells, MAX_CELLS, MAX_ROWS, SpreadsheetTooLargeError } from "./sheet";
import { isWorkbook, readXlsx } from "./xlsx";

export type RecordList = Parameters<Requests["dialog:pickAndWriteSpreadsheet"]>[0]["rows"];

/** The first row with a value is the header row. */
export async function parseSpreadsheet(
  bytes: Uint8Array,
  kind: "csv" | "xlsx",
): Promise<Omit<ParsedSpreadsheet, "fileName">> {
  const sheet: Cells[] = [];
  const rowNumbers: number[] = [];
  let size = 0;
  const file = Buffer.from(bytes);
  const read = kind === "csv" && !isWorkbook(file) ? readCsv(bytes) : await readXlsx(file);
  for (const [rowNumber, cells] of read) {
    if (cells.every(isBlank)) continue;
    size += cells.length;
    rowNumbers.push(rowNumber);
    if (sheet.push(cells) > MAX_ROWS || size > MAX_CELLS) throw new SpreadsheetTooLargeError();
  }
  const [header = [], ...data] = sheet;
  const width = data.reduce((widest, cells) => Math.max(widest, cells.length), header.length);
  const keys = uniqueHeaders(Array.from({ length: width }, (_, column) => header[column]));
  const isFilled = keys.map((_, column) => !isBlank(header[column]));
  const rows = data.map((cells) =>
    cells.flatMap((value, column): [string, CellValue][] => {
      if (isBlank(value)) return [];
      isFilled[column] = true;
      return [[keys[column], value]];
    }),
  );
  return {
    headers: keys.filter((_, column) => isFilled[column]),
    rows: rows.map((cells) => Object.fromEntries(cells)),
    rowNumbers: rowNumbers.slice(1),
  };
}

const isBlank = (value: CellValue | undefined): value is undefined | "" =>
  value === undefined || value === "";

/** Column 0 is "A", column 26 is "AA". */
const getColumnLetters = (column: number): string =>
  (column < 26 ? "" : getColumnLetters(Math.floor(column / 26) - 1)) +
  String.fromCharCode(65 + (column % 26));

/** Returns unique names, as in Name, Name_1, Name_2. A column without a heading is called "Column F" or similar. */
export function uniqueHeaders(header: Cells): string[] {
  const seen = new Map<string, number>();
  const uniqueName = (name: string): string => {
    const repeats = seen.get(name) ?? 0;
    seen.set(name, repeats + 1);
    return repeats === 0 ? name : uniqueName(`${name}_${repeats}`);
  };
  return header.map((cell, column) =>
    uniqueName(String(cell ?? "").trim() || `Column ${getColumnLetters(column)}`),
  );
}

/** Writes one row for each record. The columns are the fields of all records. */
export async function buildSpreadsheet(records: RecordList, sheetName: string): Promise<Uint8Array> {
  const { Workbook } = await import("@cj-tech-master/excelts");
  const workbook = new Workbook();
  const sheet = workbook.addWorksheet(sheetName);
  const columns = [...new Set(records.flatMap(Object.keys))];
  if (columns.length > 0) sheet.addRow(columns);
  for (const record of records) sheet.addRow(columns.map((column) => record[column] ?? null));
  return workbook.xlsx.writeBuffer();
}
