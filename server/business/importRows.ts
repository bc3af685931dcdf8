import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";

/**
 * Adds the rows of a spreadsheet one by one. Refused rows are skipped and returned in `failed`, with the row number
 * counted from 1.
 */
export function importRows<Row>(firm: Firm, rows: readonly Row[], add: (row: Row) => unknown) {
  return firm.runInTransaction(() => {
    const failed: { row: number; error: string }[] = [];
    for (const [index, row] of rows.entries()) {
      try {
        firm.runInTransaction(() => add(row));
      } catch (error) {
        if (!(error instanceof Refusal)) throw error;
        failed.push({ row: index + 1, error: error.message });
      }
    }
    return { created: rows.length - failed.length, failed };
  });
}
