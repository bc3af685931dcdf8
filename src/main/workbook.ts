import type { CellValue as SheetValue } from "@cj-tech-master/excelts";
import type { CellValue, ParsedSpreadsheet, Requests } from "@/bridge/channels";
import { readCsv } from "./csv";

type Cells = (CellValue | undefined)[];
type RecordList = Parameters<Requests["dialog:pickAndWriteSpreadsheet"]>[0]["rows"];

const DAY_MS = 86_400_000;
/** From 30 December 1899, where spreadsheets begin to count, to 1 January 1970. */
const EXCEL_EPOCH_OFFSET_DAYS = 25_569;

/** The rows below the header row, which is the first that holds anything. */
export async function parseSpreadsheet(
  bytes: Uint8Array,
  kind: "csv" | "xlsx",
): Promise<Omit<ParsedSpreadsheet, "fileName">> {
  const sheet = kind === "csv" ? readCsv(bytes) : await readFirstWorksheet(bytes);
  const [header = [], ...data] = sheet.filter((cells) => !cells.every(isBlank));
  const width = data.reduce((widest, cells) => Math.max(widest, cells.length), header.length);
  const keys = uniqueHeaders(Array.from({ length: width }, (_, column) => header[column]));
  const filled = data.map((cells) =>
    keys.flatMap((key, column): [string, CellValue][] => {
      const value = cells[column];
      return isBlank(value) ? [] : [[key, value]];
    }),
  );
  return {
    headers: [...new Set(filled[0]?.map(([key]) => key))],
    rows: filled.map((cells) => Object.fromEntries(cells)),
  };
}

async function readFirstWorksheet(bytes: Uint8Array): Promise<Cells[]> {
  const { Workbook } = await import("@cj-tech-master/excelts");
  const workbook = new Workbook();
  await workbook.xlsx.load(bytes).catch((cause) => {
    throw new Error("This is no Excel workbook. Save it as .xlsx or .csv and try again.", { cause });
  });
  const rows: Cells[] = [];
  workbook.worksheets[0]?.eachRow((row) => {
    const cells: Cells = [];
    row.eachCell((cell, column) => {
      cells[column - 1] = normalizeCellValue(cell.value);
    });
    rows.push(Array.from(cells));
  });
  return rows;
}

/** What one sees in the cell; a date as the number that spreadsheets keep for it. */
export function normalizeCellValue(value: SheetValue): CellValue | undefined {
  if (value === null || value === undefined) return undefined;
  if (value instanceof Date) return value.getTime() / DAY_MS + EXCEL_EPOCH_OFFSET_DAYS;
  if (typeof value !== "object") return value;
  if ("richText" in value) return value.richText.map(({ text }) => text).join("");
  if ("formula" in value || "sharedFormula" in value) return normalizeCellValue(value.result);
  if ("hyperlink" in value) return normalizeCellValue(value.text);
  return undefined;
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
