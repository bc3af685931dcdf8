// Reads a spreadsheet in a worker thread. In the main process, a large one would block all other requests for
// seconds.
import { readFile, stat } from "node:fs/promises";
import { extname } from "node:path";
import { parentPort, workerData } from "node:worker_threads";
import { SpreadsheetTooLargeError } from "./sheet";
import { parseSpreadsheet } from "./workbook";

/** Even a short list can take 25 MB, if its cells are formatted down to the sheet's last row. */
const MAX_FILE_BYTES = 100_000_000;

async function readSpreadsheet(fileName: string): Promise<void> {
  if ((await stat(fileName)).size > MAX_FILE_BYTES) throw new SpreadsheetTooLargeError();
  const kind = extname(fileName).toLowerCase() === ".csv" ? "csv" : "xlsx";
  parentPort?.postMessage({ fileName, ...(await parseSpreadsheet(await readFile(fileName), kind)) });
}

void readSpreadsheet(workerData);
