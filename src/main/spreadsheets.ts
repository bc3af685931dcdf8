import { readFile } from "node:fs/promises";
import { extname } from "node:path";
import type { ParsedSpreadsheet } from "@/bridge/channels";
import { chooseFile } from "./chooseFile";
import { handle } from "./handle";
import { saveFile } from "./saveFile";
import { buildStyledSheet } from "./styledSheet";
import { buildSpreadsheet, parseSpreadsheet } from "./workbook";

const excelWorkbook = [{ name: "Excel Workbook", extensions: ["xlsx"] }];

export function registerImportFileIpc(): void {
  handle("dialog:pickAndParseSpreadsheet", pickAndParseSpreadsheet, null);
}

export function registerExportFileIpc(): void {
  handle(
    "dialog:pickAndWriteSpreadsheet",
    ({ suggestedName, rows }) =>
      saveFile({
        title: "Export services",
        suggestedName,
        filters: excelWorkbook,
        content: () => buildSpreadsheet(rows, "Services"),
      }),
    false,
  );
  handle(
    "dialog:saveExportedFile",
    ({ defaultFileName, filterName, filterExtensions, base64Data }) =>
      saveFile({
        title: "Save report",
        suggestedName: defaultFileName,
        filters: [{ name: filterName, extensions: filterExtensions }],
        content: () => Buffer.from(base64Data, "base64"),
      }),
    false,
  );
}

export function registerExportAttendanceGridIpc(): void {
  handle(
    "dialog:exportAttendanceGrid",
    (sheet) =>
      saveFile({
        title: "Save report",
        suggestedName: sheet.defaultFileName,
        filters: excelWorkbook,
        content: () => buildStyledSheet(sheet),
      }),
    false,
  );
}

async function pickAndParseSpreadsheet(): Promise<ParsedSpreadsheet | null> {
  const fileName = await chooseFile({
    title: "Import services",
    filters: [{ name: "Spreadsheet", extensions: ["xlsx", "csv"] }],
  });
  if (!fileName) return null;
  const kind = extname(fileName).toLowerCase() === ".csv" ? "csv" : "xlsx";
  return { fileName, ...(await parseSpreadsheet(await readFile(fileName), kind)) };
}
