import type { CellValue, ParsedSpreadsheet, Requests } from "@/bridge/channels";
import { readCsv } from "./csv";
import { type Cells, MAX_CELLS, MAX_ROWS, TooLarge } from "./sheet";
import { isWorkbook, readXlsx } from "./xlsx";

export type RecordList = Parameters<Requests["dialog:pickAndWriteSpreadsheet"]>[0]["rows"];

/** The rows below the header row, which is the first that holds anything. */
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
    if (sheet.push(cells) > MAX_ROWS || size > MAX_CELLS) throw new TooLarge();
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

/** "A" is the first column, "AA" the 27th. */
const lettersOf = (column: number): string =>
  (column < 26 ? "" : lettersOf(Math.floor(column / 26) - 1)) + String.fromCharCode(65 + (column % 26));

/** Name, Name_1, Name_2: no column hides another. One without a heading goes by its place, as in "Column F". */
export function uniqueHeaders(header: Cells): string[] {
  const seen = new Map<string, number>();
  const uniqueName = (name: string): string => {
    const repeats = seen.get(name) ?? 0;
    seen.set(name, repeats + 1);
    return repeats === 0 ? name : uniqueName(`${name}_${repeats}`);
  };
  return header.map((cell, column) => uniqueName(String(cell ?? "").trim() || `Column ${lettersOf(column)}`));
}

/** One row for each record below the names of all columns that any record has. */
export async function buildSpreadsheet(records: RecordList, sheetName: string): Promise<Uint8Array> {
  const { Workbook } = await import("@cj-tech-master/excelts");
  const workbook = new Workbook();
  const sheet = workbook.addWorksheet(sheetName);
  const columns = [...new Set(records.flatMap(Object.keys))];
  if (columns.length > 0) sheet.addRow(columns);
  for (const record of records) sheet.addRow(columns.map((column) => record[column] ?? null));
  return workbook.xlsx.writeBuffer();
}
