import { once } from "node:events";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { Worker, type WorkerOptions } from "node:worker_threads";
import type { ParsedSpreadsheet, StyledSheet } from "@/bridge/channels";
import { chooseFile } from "./chooseFile";
import { handle } from "./handle";
import { saveFile } from "./saveFile";
import { TooLarge } from "./sheet";
import type { SheetToWrite } from "./spreadsheetWriter";

/** What a spreadsheet may cost before it counts as too large. */
const MAX_SECONDS = 30;
const MAX_MEMORY_MB = 1024;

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
        content: () => writeSheet({ sheetName: "Services", records: rows }),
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

/** The first rows of long sheets, until the last ones come. */
const begunSheets = new Map<string, StyledSheet["rows"]>();

export function registerExportAttendanceGridIpc(): void {
  handle("dialog:addSheetRows", (sheetId, rows) => {
    const begun = begunSheets.get(sheetId);
    if (begun) begun.push(...rows);
    else begunSheets.set(sheetId, rows);
  });
  handle(
    "dialog:exportAttendanceGrid",
    ({ sheetId = "", ...last }) => {
      const sheet = { ...last, rows: [...(begunSheets.get(sheetId) ?? []), ...last.rows] };
      begunSheets.delete(sheetId);
      return saveFile({
        title: "Save report",
        suggestedName: sheet.defaultFileName,
        filters: excelWorkbook,
        content: () => writeSheet(sheet),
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

/** Starts a thread. It gets its script as text: only the host itself is sure to see into the installed app's archive. */
async function startThread(name: "reader" | "writer", options: WorkerOptions): Promise<Worker> {
  const script = await readFile(join(__dirname, `../${name}/index.cjs`), "utf8");
  const thread = new Worker(script, { eval: true, ...options });
  // It may still run out of memory while it is being ended.
  thread.on("error", () => {});
  return thread;
}

async function writeSheet(sheet: SheetToWrite): Promise<Uint8Array> {
  const writer = await startThread("writer", { workerData: sheet });
  try {
    const [workbook] = await once(writer, "message");
    return workbook;
  } finally {
    void writer.terminate();
  }
}

async function readSpreadsheet(fileName: string): Promise<ParsedSpreadsheet> {
  const reader = await startThread("reader", {
    workerData: fileName,
    resourceLimits: { maxOldGenerationSizeMb: MAX_MEMORY_MB },
  });
  const signal = AbortSignal.timeout(MAX_SECONDS * 1000);
  try {
    const [spreadsheet] = await once(reader, "message", { signal });
    return spreadsheet;
  } catch (error) {
    const isOutOfMemory = (error as NodeJS.ErrnoException).code === "ERR_WORKER_OUT_OF_MEMORY";
    throw signal.aborted || isOutOfMemory ? new TooLarge() : error;
  } finally {
    void reader.terminate();
  }
}
