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
  let size = 0;
  const file = Buffer.from(bytes);
  for (const cells of kind === "csv" && !isWorkbook(file) ? readCsv(bytes) : await readXlsx(file)) {
    if (cells.every(isBlank)) continue;
    size += cells.length;
    if (sheet.push(cells) > MAX_ROWS || size > MAX_CELLS) throw new TooLarge();
  }
  const [header = [], ...data] = sheet;
  const width = data.reduce((widest, cells) => Math.max(widest, cells.length), header.length);
  const keys = uniqueHeaders(Array.from({ length: width }, (_, column) => header[column]));
  const filled = data.map((cells) =>
    cells.flatMap((value, column): [string, CellValue][] => (isBlank(value) ? [] : [[keys[column], value]])),
  );
  return {
    headers: [...new Set(filled[0]?.map(([key]) => key))],
    rows: filled.map((cells) => Object.fromEntries(cells)),
  };
}

const isBlank = (value: CellValue | undefined): value is undefined | "" =>
  value === undefined || value === "";

/** Name, Name_1, Name_2: no column hides another. */
export function uniqueHeaders(header: Cells): string[] {
  const seen = new Map<string, number>();
  return header.map((cell) => {
    const base = isBlank(cell) ? "__EMPTY" : String(cell);
    const repeats = seen.get(base) ?? 0;
    seen.set(base, repeats + 1);
    return repeats === 0 ? base : `${base}_${repeats}`;
  });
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
