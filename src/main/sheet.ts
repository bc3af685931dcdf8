import type { CellValue } from "@/bridge/channels";

/** A row of a spreadsheet, with gaps where its cells are empty. */
export type Cells = (CellValue | undefined)[];

/** More than anybody imports at once, below a header row. */
export const MAX_ROWS = 20_001;
export const MAX_CELLS = 2_000_000;

/**
 * Refuses a spreadsheet that would take minutes, or all memory. Readers see to it themselves, before a file fills it: a
 * thread that runs out of memory at once takes the whole app along, whatever its limit is.
 */
export class TooLarge extends Error {
  constructor() {
    super("This file is too large. Copy up to 20,000 rows into a new one and import that.");
  }
}
