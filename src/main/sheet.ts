import type { CellValue } from "@/bridge/channels";

/** A row of a spreadsheet, with gaps where its cells are empty. */
export type Cells = (CellValue | undefined)[];

/** Each row with the number that it has in its sheet. */
export type NumberedRows = Iterable<[rowNumber: number, cells: Cells]>;

/** More than anybody imports at once, below a header row. */
export const MAX_ROWS = 20_001;
export const MAX_CELLS = 2_000_000;

/** Why a spreadsheet can't be read, as the user sees it. */
export class Unreadable extends Error {}

/**
 * Refuses a spreadsheet that would take minutes, or all memory. Readers see to it themselves, before a file fills it: a
 * thread that runs out of memory at once takes the whole app along, whatever its limit is.
 */
export class TooLarge extends Unreadable {
  constructor() {
    super("This file is too large. Copy up to 20,000 rows into a new one and import that.");
  }
}
