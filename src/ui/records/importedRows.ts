import { ApiError } from "@/ui/data/ApiError";

/** A row of a spreadsheet that makes a record, and one that doesn't. Rows of data are counted from 1. */
export interface ReadyRow<Input> {
  rowNumber: number;
  input: Input;
}
export interface SkippedRow {
  rowNumber: number;
  error: string;
}
export type MappedRow<Input> = ReadyRow<Input> | SkippedRow;

export const isReady = <Input>(row: MappedRow<Input>): row is ReadyRow<Input> => "input" in row;
export const isSkipped = (row: MappedRow<unknown>): row is SkippedRow => "error" in row;

export interface ImportTarget<Input> {
  /** How many rows the server takes at once. Longer files go there in parts. */
  limit: number;
  /** Tells of each row that the server refuses its place among those sent, counted from 1. */
  importRows: (rows: Input[]) => Promise<{ created: number; failed: { row: number; error: string }[] }>;
  /** The column that fills a field, by which a refused value is named. */
  headerOf: (field: string) => string | undefined;
}

/** Imports what the server takes. The other rows come back: those that it refused with the reason, and after a failure those that it hasn't had. */
export async function importInParts<Input>(
  rows: readonly ReadyRow<Input>[],
  { limit, importRows, headerOf }: ImportTarget<Input>,
): Promise<{ created: number; others: MappedRow<Input>[]; failure?: unknown }> {
  const refused: SkippedRow[] = [];
  let created = 0;
  for (let start = 0; start < rows.length; start += limit) {
    const part = rows.slice(start, start + limit);
    try {
      const answer = await importRows(part.map(({ input }) => input));
      created += answer.created;
      refused.push(...answer.failed.map(({ row, error }) => ({ rowNumber: part[row - 1].rowNumber, error })));
    } catch (failure) {
      const others = [...refused, ...withRefusals(rows.slice(start), failure, headerOf)];
      return { created, others, failure };
    }
  }
  return { created, others: refused };
}

/** A part with values that no record can have is refused as a whole. The failure names each by its place, as in "rows.12.email". */
function withRefusals<Input>(
  rows: readonly ReadyRow<Input>[],
  failure: unknown,
  headerOf: ImportTarget<Input>["headerOf"],
): MappedRow<Input>[] {
  const result: MappedRow<Input>[] = [...rows];
  const fieldErrors = (failure instanceof ApiError && failure.fieldErrors) || {};
  for (const [path, [message]] of Object.entries(fieldErrors)) {
    const [, index, field] = path.split(".");
    const row = rows[Number(index)];
    if (row && field) {
      result[Number(index)] = { rowNumber: row.rowNumber, error: `${headerOf(field) ?? field}: ${message}` };
    }
  }
  return result;
}
