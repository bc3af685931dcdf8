import type { CellValue } from "@/bridge/channels";

/** One row of a spreadsheet. Empty cells are undefined. */
export type Cells = (CellValue | undefined)[];

/** Rows with their numbers in the sheet, which start at 1. */
export type NumberedRows = Iterable<[rowNumber: number, cells: Cells]>;

/** A header row and 20,000 records. */
export const MAX_ROWS = 20_001;
export const MAX_CELLS = 2_000_000;

/** Its message is shown to the user. */
export class UnreadableSpreadsheetError extends Error {}

/**
 * The spreadsheet would take minutes or all memory. Readers must throw this early: a worker that suddenly runs out
 * of memory crashes the whole app, despite its memory limit.
 */
export class SpreadsheetTooLargeError extends UnreadableSpreadsheetError {
  constructor() {
    super("This file is too large. Copy at most 20,000 rows to a new file, and import that file.");
  }
}
