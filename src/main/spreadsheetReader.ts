// Reads one spreadsheet in a thread of its own: a large one takes seconds, in which nothing else would be answered.
import { readFile, stat } from "node:fs/promises";
import { extname } from "node:path";
import { parentPort, workerData } from "node:worker_threads";
import { TooLarge } from "./sheet";
import { parseSpreadsheet } from "./workbook";

/** A list of a few hundred, formatted down to the last row there is, takes 25 MB. */
const MAX_BYTES = 100_000_000;

async function read(fileName: string): Promise<void> {
  if ((await stat(fileName)).size > MAX_BYTES) throw new TooLarge();
  const kind = extname(fileName).toLowerCase() === ".csv" ? "csv" : "xlsx";
  parentPort?.postMessage({ fileName, ...(await parseSpreadsheet(await readFile(fileName), kind)) });
}

void read(workerData);
