import { MOST_BYTES, Recent } from "./recent";
import { frozen } from "./remembering";
import type { TableName } from "./tables";

interface KnownTable {
  records: Map<number, object>;
  /** How much text they were read from. */
  letters: number;
}

/** The records of lists, by table and row: none is read again that nobody has changed. All readers share them. */
export class KnownRecords {
  /** Ready to use they take some three times as much as their text, and what is made of them as much again. */
  readonly #tables = new Recent<TableName, KnownTable>(MOST_BYTES / 8);

  constructor(
    private readonly read: (name: TableName, rows: readonly number[]) => { row: number; data: string }[],
  ) {}

  in(name: TableName, rows: readonly number[]): object[] {
    const table = this.#tables.get(name) ?? { records: new Map(), letters: 0 };
    const missing = rows.filter((row) => !table.records.has(row));
    for (const { row, data } of missing.length > 0 ? this.read(name, missing) : []) {
      table.records.set(row, frozen(JSON.parse(data)));
      table.letters += data.length;
    }
    this.#tables.set(name, table, table.letters);
    return rows.map((row) => table.records.get(row)!);
  }

  /** Forgets a row that was written, or a whole table of which something was undone. */
  forget(name: TableName, row?: number): void {
    const table = this.#tables.get(name);
    if (row === undefined) this.#tables.delete(name);
    // Its share of the text, about.
    else if (table?.records.delete(row)) table.letters *= 1 - 1 / (table.records.size + 1);
  }
}
