import { ApiError } from "@/ui/data/api/ApiError";

/** A row of a spreadsheet that can be imported. Row numbers start at 1, below the headings. */
export interface ReadyRow<Input> {
  rowNumber: number;
  input: Input;
}
export interface SkippedRow {
  rowNumber: number;
  error: string;
}
export type MappedRow<Input> = ReadyRow<Input> | SkippedRow;

export const isReadyRow = <Input>(row: MappedRow<Input>): row is ReadyRow<Input> => "input" in row;
export const isSkippedRow = (row: MappedRow<unknown>): row is SkippedRow => "error" in row;

export interface ImportTarget<Input> {
  maxRowsPerRequest: number;
  /** In the result, `row` is the position of a failed row in `rows`, starting at 1. */
  importRows: (rows: Input[]) => Promise<{ created: number; failed: { row: number; error: string }[] }>;
  /** The heading of the column that fills a field, for error messages. */
  getColumnHeading: (field: string) => string | undefined;
}

interface ImportResult<Input> {
  created: number;
  /** The rows that the server has refused, with the reasons. */
  refused: SkippedRow[];
  /** The rows with a value that isn't allowed. */
  invalid: SkippedRow[];
  /** The error that has stopped the import. The rows in `remaining` can be tried again. */
  failure?: unknown;
  remaining: ReadyRow<Input>[];
}

/** Imports the rows, in several requests if there are more than `maxRowsPerRequest`. */
export async function importInBatches<Input>(
  rows: readonly ReadyRow<Input>[],
  { maxRowsPerRequest, importRows, getColumnHeading }: ImportTarget<Input>,
): Promise<ImportResult<Input>> {
  const refused: SkippedRow[] = [];
  const invalid: SkippedRow[] = [];
  let created = 0;
  let remaining = [...rows];
  while (remaining.length > 0) {
    const batch = remaining.slice(0, maxRowsPerRequest);
    try {
      const answer = await importRows(batch.map(({ input }) => input));
      created += answer.created;
      refused.push(
        ...answer.failed.map(({ row, error }) => ({ rowNumber: batch[row - 1].rowNumber, error })),
      );
      remaining = remaining.slice(maxRowsPerRequest);
    } catch (failure) {
      // Because of one invalid value, the server refuses the whole batch. The other rows are sent again.
      const invalidRows = findInvalidRows(batch, failure, getColumnHeading);
      if (invalidRows.size === 0) return { created, refused, invalid, failure, remaining };
      for (const [{ rowNumber }, reasons] of invalidRows)
        invalid.push({ rowNumber, error: reasons.join(" ") });
      remaining = remaining.filter((row) => !invalidRows.has(row));
    }
  }
  return { created, refused, invalid, remaining };
}

/**
 * Returns the error messages of each invalid row. The server names a value by its position in the batch:
 * "rows.12.email".
 */
function findInvalidRows<Input>(
  batch: readonly ReadyRow<Input>[],
  failure: unknown,
  getColumnHeading: ImportTarget<Input>["getColumnHeading"],
): Map<ReadyRow<Input>, string[]> {
  const invalidRows = new Map<ReadyRow<Input>, string[]>();
  const fieldErrors = (failure instanceof ApiError && failure.fieldErrors) || {};
  for (const [path, [message]] of Object.entries(fieldErrors)) {
    const [, index, field] = path.split(".");
    const row = batch[Number(index)];
    if (row && field)
      invalidRows.set(row, [
        ...(invalidRows.get(row) ?? []),
        `${getColumnHeading(field) ?? field}: ${message}`,
      ]);
  }
  return invalidRows;
}
