// Writes a spreadsheet in a worker thread. In the main process, thousands of rows would freeze the window for
// seconds.
import { parentPort, workerData } from "node:worker_threads";
import { buildStyledSheet } from "./styledSheet";
import { buildSpreadsheet, type RecordList } from "./workbook";

/** A formatted report, or plain records. */
export type SheetToWrite =
  Parameters<typeof buildStyledSheet>[0] | { sheetName: string; records: RecordList };

const buildWorkbook = (sheet: SheetToWrite) =>
  "records" in sheet ? buildSpreadsheet(sheet.records, sheet.sheetName) : buildStyledSheet(sheet);

void buildWorkbook(workerData).then((workbook) => parentPort?.postMessage(workbook));
