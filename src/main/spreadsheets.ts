import { once } from "node:events";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { Worker, type WorkerOptions } from "node:worker_threads";
import type { ParsedSpreadsheet, StyledSheet } from "@/bridge/channels";
import { chooseFile } from "./chooseFile";
import { handleRequest } from "./handleRequest";
import { saveFile } from "./saveFile";
import { SpreadsheetTooLargeError } from "./sheet";
import type { SheetToWrite } from "./spreadsheetWriter";

/** A spreadsheet that needs more time or memory to read counts as too large. */
const MAX_READ_SECONDS = 30;
const MAX_READ_MEMORY_MB = 1024;

const excelFilters = [{ name: "Excel Workbook", extensions: ["xlsx"] }];

export function registerImportFileIpc(): void {
  handleRequest("dialog:pickAndParseSpreadsheet", pickAndParseSpreadsheet, null);
}

export function registerExportFileIpc(): void {
  handleRequest(
    "dialog:pickAndWriteSpreadsheet",
    ({ suggestedName, rows }) =>
      saveFile({
        title: "Export services",
        suggestedName,
        filters: excelFilters,
        createContent: () => writeSpreadsheet({ sheetName: "Services", records: rows }),
      }),
    false,
  );
  handleRequest(
    "dialog:saveExportedFile",
    ({ defaultFileName, filterName, filterExtensions, base64Data }) =>
      saveFile({
        title: "Save report",
        suggestedName: defaultFileName,
        filters: [{ name: filterName, extensions: filterExtensions }],
        createContent: () => Buffer.from(base64Data, "base64"),
      }),
    false,
  );
}

/** The page sends long sheets in parts. The keys are the sheets' ids. */
const partialSheets = new Map<string, StyledSheet["rows"]>();

export function registerExportAttendanceGridIpc(): void {
  handleRequest("dialog:addSheetRows", (sheetId, rows) => {
    const earlierRows = partialSheets.get(sheetId);
    if (earlierRows) earlierRows.push(...rows);
    else partialSheets.set(sheetId, rows);
  });
  handleRequest(
    "dialog:exportAttendanceGrid",
    ({ sheetId = "", ...last }) => {
      const sheet = { ...last, rows: [...(partialSheets.get(sheetId) ?? []), ...last.rows] };
      partialSheets.delete(sheetId);
      return saveFile({
        title: "Save report",
        suggestedName: sheet.defaultFileName,
        filters: excelFilters,
        createContent: () => writeSpreadsheet(sheet),
      });
    },
    false,
  );
}

async function pickAndParseSpreadsheet(): Promise<ParsedSpreadsheet | null> {
  const fileName = await chooseFile({
    title: "Import services",
    filters: [{ name: "Spreadsheet", extensions: ["xlsx", "csv"] }],
  });
  return fileName ? readSpreadsheet(fileName) : null;
}

/** The worker gets its script as text, because it can't always read files in the installed app's archive. */
async function startWorker(name: "reader" | "writer", options: WorkerOptions): Promise<Worker> {
  const script = await readFile(join(__dirname, `../${name}/index.cjs`), "utf8");
  const worker = new Worker(script, { eval: true, ...options });
  // A worker that runs out of memory while it is being terminated would otherwise raise an uncaught exception.
  worker.on("error", () => {});
  return worker;
}

async function writeSpreadsheet(sheet: SheetToWrite): Promise<Uint8Array> {
  const writer = await startWorker("writer", { workerData: sheet });
  try {
    const [workbook] = await once(writer, "message");
    return workbook;
  } finally {
    void writer.terminate();
  }
}

async function readSpreadsheet(fileName: string): Promise<ParsedSpreadsheet> {
  const reader = await startWorker("reader", {
    workerData: fileName,
    resourceLimits: { maxOldGenerationSizeMb: MAX_READ_MEMORY_MB },
  });
  const signal = AbortSignal.timeout(MAX_READ_SECONDS * 1000);
  try {
    const [spreadsheet] = await once(reader, "message", { signal });
    return spreadsheet;
  } catch (error) {
    const isOutOfMemory = (error as NodeJS.ErrnoException).code === "ERR_WORKER_OUT_OF_MEMORY";
    throw signal.aborted || isOutOfMemory ? new SpreadsheetTooLargeError() : error;
  } finally {
    void reader.terminate();
  }
}
