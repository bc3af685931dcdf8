import { ApiError } from "@/ui/data/engine/ApiError";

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

interface Imported<Input> {
  created: number;
  /** The rows that the server didn't take, with its reasons. */
  refused: SkippedRow[];
  /** Those with a value that no record can have. */
  invalid: SkippedRow[];
  /** Why it ended before its time, and what can be tried again. */
  failure?: unknown;
  left: ReadyRow<Input>[];
}

/** Imports all rows that the server takes. */
export async function importInParts<Input>(
  rows: readonly ReadyRow<Input>[],
  { limit, importRows, headerOf }: ImportTarget<Input>,
): Promise<Imported<Input>> {
  const refused: SkippedRow[] = [];
  const invalid: SkippedRow[] = [];
  let created = 0;
  let left = [...rows];
  while (left.length > 0) {
    const part = left.slice(0, limit);
    try {
      const answer = await importRows(part.map(({ input }) => input));
      created += answer.created;
      refused.push(...answer.failed.map(({ row, error }) => ({ rowNumber: part[row - 1].rowNumber, error })));
      left = left.slice(limit);
    } catch (failure) {
      // One value that no record can have keeps its whole part out. The others go again without that row.
      const wrong = wrongValues(part, failure, headerOf);
      if (wrong.size === 0) return { created, refused, invalid, failure, left };
      for (const [{ rowNumber }, reasons] of wrong) invalid.push({ rowNumber, error: reasons.join(" ") });
      left = left.filter((row) => !wrong.has(row));
    }
  }
  return { created, refused, invalid, left };
}

/** What is wrong with which rows. The failure names each value by its place, as in "rows.12.email". */
function wrongValues<Input>(
  part: readonly ReadyRow<Input>[],
  failure: unknown,
  headerOf: ImportTarget<Input>["headerOf"],
): Map<ReadyRow<Input>, string[]> {
  const wrong = new Map<ReadyRow<Input>, string[]>();
  const fieldErrors = (failure instanceof ApiError && failure.fieldErrors) || {};
  for (const [path, [message]] of Object.entries(fieldErrors)) {
    const [, index, field] = path.split(".");
    const row = part[Number(index)];
    if (row && field) wrong.set(row, [...(wrong.get(row) ?? []), `${headerOf(field) ?? field}: ${message}`]);
  }
  return wrong;
}
