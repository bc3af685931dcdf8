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

/**
 * The rows of an import that was refused for some of their values: these are skipped, each with its reason. The
 * refusal names a value by its place in what was sent, as in "rows.12.email".
 */
export function withRefusals<Input>(
  rows: readonly ReadyRow<Input>[],
  fieldErrors: Record<string, string[]>,
  headerOf: (field: string) => string | undefined,
): MappedRow<Input>[] {
  const result: MappedRow<Input>[] = [...rows];
  for (const [path, [message]] of Object.entries(fieldErrors)) {
    const [, index, field] = path.split(".");
    const row = rows[Number(index)];
    if (row && field) {
      result[Number(index)] = { rowNumber: row.rowNumber, error: `${headerOf(field) ?? field}: ${message}` };
    }
  }
  return result;
}
