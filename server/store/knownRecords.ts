import { frozen } from "./remembering";
import type { TableName } from "./tables";

/** How much text of records is kept in memory. Ready to use they take some three times as much. */
const KEPT_AT_MOST_LETTERS = 64 * 1024 * 1024;

/** The records of lists, by table and row: none is read again that nobody has changed. All readers share them. */
export class KnownRecords {
  readonly #tables = new Map<TableName, Map<number, object>>();
  #letters = 0;

  constructor(
    private readonly read: (name: TableName, rows: readonly number[]) => { row: number; data: string }[],
  ) {}

  in(name: TableName, rows: readonly number[]): object[] {
    const known = this.#tables.get(name) ?? new Map<number, object>();
    this.#tables.set(name, known);
    const missing = rows.filter((row) => !known.has(row));
    for (const { row, data } of missing.length > 0 ? this.read(name, missing) : []) {
      known.set(row, frozen(JSON.parse(data)));
      this.#letters += data.length;
    }
    const records = rows.map((row) => known.get(row)!);
    if (this.#letters > KEPT_AT_MOST_LETTERS) {
      this.#tables.clear();
      this.#letters = 0;
    }
    return records;
  }

  /** Forgets a row that was written, or a whole table of which something was undone. */
  forget(name: TableName, row?: number): void {
    if (row === undefined) this.#tables.delete(name);
    else this.#tables.get(name)?.delete(row);
  }
}
