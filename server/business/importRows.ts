import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";

/** Takes in the rows of a spreadsheet, each by itself: one that is refused is named with the reason, counted from 1. */
export function importRows<Row>(firm: Firm, rows: readonly Row[], add: (row: Row) => unknown) {
  return firm.together(() => {
    const failed: { row: number; error: string }[] = [];
    for (const [index, row] of rows.entries()) {
      try {
        firm.together(() => add(row));
      } catch (error) {
        if (!(error instanceof Refusal)) throw error;
        failed.push({ row: index + 1, error: error.message });
      }
    }
    return { created: rows.length - failed.length, failed };
  });
}
