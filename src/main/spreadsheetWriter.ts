// Writes one spreadsheet in a thread of its own: thousands of rows take seconds, in which no window would react.
import { parentPort, workerData } from "node:worker_threads";
import { buildStyledSheet } from "./styledSheet";

void buildStyledSheet(workerData).then((workbook) => parentPort?.postMessage(workbook));
