// Writes one spreadsheet in a thread of its own: thousands of rows take seconds, in which no window would react.
import { parentPort, workerData } from "node:worker_threads";
import { buildStyledSheet } from "./styledSheet";
import { buildSpreadsheet, type RecordList } from "./workbook";

/** What is written: a report as it looks, or plain records. */
export type SheetToWrite =
  Parameters<typeof buildStyledSheet>[0] | { sheetName: string; records: RecordList };

const build = (sheet: SheetToWrite) =>
  "records" in sheet ? buildSpreadsheet(sheet.records, sheet.sheetName) : buildStyledSheet(sheet);

void build(workerData).then((workbook) => parentPort?.postMessage(workbook));
