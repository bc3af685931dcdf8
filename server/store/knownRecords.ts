import { MOST_BYTES, Recent } from "./recent";
import { frozen } from "./remembering";
import type { TableName } from "./tables";
import { inTurns } from "./turns";

/** So many records are read before others have their turn. */
const IN_ONE_TURN = 500;

interface KnownTable {
  records: Map<number, object>;
  /** How much text they were read from. */
  letters: number;
  /** Once all of them were asked for ahead. */
  readAhead?: Promise<void>;
}

/** The records of lists, by firm, table and row: none is read again that nobody has changed. All readers share them. */
export class KnownRecords {
  /** Ready to use they take some three times as much as their text, and what is made of them as much again. */
  readonly #tables = new Recent<string, KnownTable>(MOST_BYTES / 8);

  constructor(
    private readonly read: (name: TableName, rows: readonly number[]) => { row: number; data: string }[],
  ) {}

  /** Whether reading more ahead might push out what was read ahead before. */
  get isHalfFull(): boolean {
    return this.#tables.size > this.#tables.most / 2;
  }

  in(firm: string, name: TableName, rows: readonly number[]): object[] {
    const table = this.#table(firm, name);
    const missing = rows.filter((row) => !table.records.has(row));
    for (const { row, data } of missing.length > 0 ? this.read(name, missing) : []) {
      table.records.set(row, frozen(JSON.parse(data)));
      table.letters += data.length;
    }
    this.#tables.set(placeOf(firm, name), table, table.letters);
    return rows.map((row) => table.records.get(row)!);
  }

  /** Reads a whole table while others have their turn, unless it was read like that before. */
  readAhead(firm: string, name: TableName, findRows: () => readonly number[]): Promise<void> {
    const table = this.#table(firm, name);
    this.#tables.set(placeOf(firm, name), table, table.letters);
    // Should it fail, whoever lists them is told.
    table.readAhead ??= this.#readInTurns(firm, name, findRows()).catch(() => {});
    return table.readAhead;
  }

  async #readInTurns(firm: string, name: TableName, rows: readonly number[]): Promise<void> {
    const parts = Array.from({ length: Math.ceil(rows.length / IN_ONE_TURN) }, (_, part) =>
      rows.slice(part * IN_ONE_TURN, (part + 1) * IN_ONE_TURN),
    );
    await inTurns(parts, (part) => this.in(firm, name, part));
  }

  /** Forgets a row that was written, or is as it was before. */
  forget(firm: string, name: TableName, row: number): void {
    const table = this.#tables.get(placeOf(firm, name));
    // Its share of the text, about.
    if (table?.records.delete(row)) table.letters *= 1 - 1 / (table.records.size + 1);
  }

  forgetTable(firm: string, name: TableName): void {
    this.#tables.delete(placeOf(firm, name));
  }

  #table(firm: string, name: TableName): KnownTable {
    return this.#tables.get(placeOf(firm, name)) ?? { records: new Map(), letters: 0 };
  }
}

const placeOf = (firm: string, name: TableName) => `${firm} ${name}`;
