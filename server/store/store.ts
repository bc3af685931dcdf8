import {
  closeDatabase,
  column,
  type Database,
  inSavepoint,
  inTransaction,
  listTable,
  NO_ENTRY,
  openDatabase,
  orderOf,
  searchColumn,
} from "./database";
import { type Actor, WholeFirm } from "./firm";
import { KnownRecords } from "./knownRecords";
import type { Condition } from "./sight";
import { type RecordOf, type TableName, tableNames, tableOf, type Where } from "./tables";

/** Where the records live that belong to the whole server. */
const SERVER = "";

export type Value = string | number | null;
function asValue(value: unknown): Value {
  if (value instanceof Set) return JSON.stringify([...value]);
  return typeof value === "boolean" ? Number(value) : (value as Value);
}
const likeText = (text: string) => `%${text.replace(/[\\%_]/g, "\\$&")}%`;

/** Numbers that somebody typed into a code count only up to here: one typo of many digits would end the numbering. */
const LARGEST_TYPED_NUMBER = 9_999_999;

const NO_LIMIT = -1;

/** The first condition alone finds nearly all that isn't, without reading each record's JSON. */
const IS_SEALED = `instr(data, '"sealed":"') AND data ->> '$.sealed' <> ''`;

interface Selection {
  between?: readonly [first: Value, last: Value];
  /** The place of the last record of the page before. */
  after?: Value[];
  limit?: number;
  words?: string[];
  among?: Condition;
}

/** What changed, by firm. */
type Changes = Map<string, Set<TableName>>;
/** A running part of a transaction, with what is to be done once it is committed. */
interface Part {
  changes: Changes;
  /** The rows that it has written. */
  rows: [firm: string, name: TableName, row: number][];
  after: (() => void)[];
}

interface Known {
  version: number;
  texts: ReadonlyMap<string, string>;
  values: ReadonlyMap<string, unknown>;
}

type WorkedOut = Map<(firm: WholeFirm) => unknown, { from: WholeFirm; value: unknown }>;

/** The conditions that records fulfil which are looked up by some of their fields. */
function soughtIn<N extends TableName>(name: N, where: Where<N>): { conditions: string[]; values: Value[] } {
  const conditions: string[] = [];
  const values: Value[] = [];
  for (const [key, value] of Object.entries(where)) {
    if (value === undefined) continue;
    if (Array.isArray(value)) {
      conditions.push(`${column(key)} BETWEEN ? AND ?`);
      values.push(...value);
      continue;
    }
    const matches = value instanceof Set ? "IN (SELECT value FROM json_each(?))" : "IS ?";
    if (key === "id") conditions.push(`id ${matches}`);
    else if (!tableOf(name).lists.includes(key)) conditions.push(`${column(key)} ${matches}`);
    else conditions.push(`id IN (SELECT id FROM ${listTable(name, key)} WHERE value ${matches})`);
    values.push(asValue(value));
  }
  return { conditions, values };
}

/** All the server keeps, in one file. */
export class Store {
  readonly #database: Database;
  readonly #statements = new Map<string, ReturnType<Database["prepare"]>>();
  /** How often the records of a firm's table have changed since the start. */
  readonly #versions = new Map<string, number>();
  /** What was read of all records of a firm's table, by what was asked for, with the texts that it was read from. */
  readonly #known = new Map<string, Known>();
  /** What was worked out of a firm's records, by how. */
  readonly #workedOut = new Map<string, WorkedOut>();
  readonly #records = new KnownRecords((name, rows) =>
    this.sql(`SELECT rowid AS row, data FROM "${name}" WHERE rowid IN (SELECT value FROM json_each(?))`).all(
      JSON.stringify(rows),
    ),
  );
  /** The last numbers that were given out, by the table's place and the beginning of its codes. */
  readonly #numbers = new Map<string, Map<string, { field: string; beginning: string; last: number }>>();
  /** The running transaction and the parts of it that are running, the innermost last. */
  readonly #parts: Part[] = [];

  /** Called after a commit with what changed in which firm. */
  onChange: (firmId: string, changed: ReadonlySet<TableName>) => void = () => {};

  /** Called after a commit for each entry that the log has got. */
  onEntry: () => void = () => {};

  constructor(private readonly folder: string) {
    this.#database = openDatabase(folder);
  }

  close(): void {
    closeDatabase(this.#database, this.folder);
  }

  /** What belongs to the whole server: firms, sessions, codes. */
  get server(): WholeFirm {
    return this.firm(SERVER, { id: null, now: () => new Date().toISOString() });
  }

  /** One firm's records, and nobody else's. */
  firm(id: string, actor: Actor): WholeFirm {
    return new WholeFirm(this, id, actor);
  }

  /** Looks through every firm. Only signing in may, which doesn't know the firm yet. */
  inEveryFirm<N extends TableName>(table: N, where: Where<N>): RecordOf<N>[] {
    return this.read(table, undefined, where);
  }

  /** All of it happens, or nothing. A part that is refused within a larger whole undoes only itself. */
  together<T>(run: () => T): T {
    const outer = this.#parts.at(-1);
    const { changes, rows, after }: Part = { changes: new Map(), rows: [], after: [] };
    this.#parts.push({ changes, rows, after });
    let result: T;
    try {
      result = (outer ? inSavepoint : inTransaction)(this.#database, run);
    } catch (error) {
      // Names and numbers may have been read that were never saved.
      for (const [firm, names] of changes) for (const name of names) this.#forgetKnown(name, firm);
      for (const row of rows) this.#records.forget(...row);
      throw error;
    } finally {
      this.#parts.pop();
    }
    for (const [firm, names] of changes) {
      if (outer) outer.changes.set(firm, new Set([...(outer.changes.get(firm) ?? []), ...names]));
      else this.#follow(() => this.onChange(firm, names));
    }
    if (outer) {
      outer.after.push(...after);
      for (const row of rows) outer.rows.push(row);
    } else for (const run of after) this.#follow(run);
    return result;
  }

  /** Whoever asked for a change hears that it is saved, whatever becomes of the rest. */
  #follow(run: () => void): void {
    try {
      run();
    } catch (error) {
      console.error(error);
    }
  }

  /**
   * All of it happens, or nothing, as part of what runs already: for what is never refused halfway. Each change takes
   * the longer within a part of a transaction, the more that part has changed.
   */
  within<T>(run: () => T): T {
    return this.#parts.length > 0 ? run() : this.together(run);
  }

  /** Does what can't be taken back once the running transaction is committed, and never if it is undone. */
  afterCommit(run: () => void): void {
    const part = this.#parts.at(-1);
    if (part) part.after.push(run);
    else this.#follow(run);
  }

  /** Some text that was sealed with the server's key, if there is any. It stands in a field of this name, in any table. */
  findSealed(): string | undefined {
    for (const name of tableNames) {
      const found = this.sql(
        `SELECT data ->> '$.sealed' AS sealed FROM "${name}"
         WHERE ${IS_SEALED} LIMIT 1`,
      ).get() as { sealed: string } | undefined;
      if (found) return found.sealed;
    }
    return undefined;
  }

  /** Empties all that was sealed, and answers how much it was. */
  emptySealed(): number {
    return inTransaction(this.#database, () =>
      tableNames
        .map((name) =>
          this.sql(`UPDATE "${name}" SET data = json_set(data, '$.sealed', '') WHERE ${IS_SEALED}`).run(),
        )
        .reduce((sum, { changes }) => sum + Number(changes), 0),
    );
  }

  /** Writes all records into another file, as they are now. */
  copyTo(file: string): void {
    this.sql("VACUUM INTO ?").run(file);
  }

  workedOut(firm: string): WorkedOut {
    const known = this.#workedOut.get(firm) ?? new Map();
    this.#workedOut.set(firm, known);
    return known;
  }

  version(firm: string, table: TableName): number {
    return this.#versions.get(`${firm} ${table}`) ?? 0;
  }

  sql(text: string) {
    let statement = this.#statements.get(text);
    if (!statement) {
      statement = this.#database.prepare(text);
      this.#statements.set(text, statement);
    }
    return statement;
  }

  /** A whole list is shared by all who read it, so its records can't be changed. */
  read<N extends TableName>(
    name: N,
    firm: string | undefined,
    where: Where<N>,
    { between, after, limit = NO_LIMIT, words = [], among }: Selection = {},
  ): RecordOf<N>[] {
    const table = tableOf(name);
    const { field, way } = orderOf(table);
    const conditions = ["deleted = 0"];
    const values: Value[] = [];
    if (firm !== undefined) {
      conditions.push("firm = ?");
      values.push(firm);
    }
    const sought = soughtIn(name, where);
    conditions.push(...sought.conditions);
    values.push(...sought.values);
    if (between) {
      conditions.push(`${column(field)} BETWEEN ? AND ?`);
      values.push(...between);
    }
    for (const word of words) {
      conditions.push(`${searchColumn(table)} LIKE ? ESCAPE '\\'`);
      values.push(likeText(word));
    }
    if (after) {
      conditions.push(`(${column(field)}, id) ${way === "ASC" ? ">" : "<"} (?, ?)`);
      values.push(...after);
    }
    const isForFew =
      Object.values(where).some((value) => value instanceof Set) || (among && conditions.length === 2);
    // SQLite would look at every record of the firm for them, but for the plus signs. Days and pages lie side by side.
    const isSpread = firm !== undefined && !between && limit === NO_LIMIT;
    if (isForFew && isSpread) conditions.splice(0, 2, "+deleted = 0", "+firm = ?");
    if (among) {
      conditions.push(among.sql);
      values.push(...among.values);
    }
    // Left to itself, SQLite goes through all years for a few days.
    const range = Object.keys(where).find((key) => Array.isArray(where[key as keyof Where<N>]));
    const index = range ? `INDEXED BY "${name} by ${range}"` : "";
    const found = `FROM "${name}" ${index} WHERE ${conditions.join(" AND ")}
      ORDER BY ${column(field)} ${way}, id ${way} LIMIT ?`;
    // In every firm only one is looked for, who signs in.
    if (limit !== NO_LIMIT || firm === undefined) {
      const records = this.sql(`SELECT data ${found}`).all(...values, limit) as { data: string }[];
      return records.map(({ data }) => JSON.parse(data));
    }
    // In one text, since thousands of rows take longer to hand over than to find.
    const { rows } = this.sql(`SELECT json_group_array(row) AS rows FROM (SELECT rowid AS row ${found})`).get(
      ...values,
      limit,
    );
    return this.#records.in(firm, name, JSON.parse(rows)) as RecordOf<N>[];
  }

  /** Makes a whole table ready to be listed while others have their turn. */
  readAhead(name: TableName, firm: string): Promise<void> {
    return this.#records.readAhead(firm, name, () => {
      const found = this.sql(
        `SELECT json_group_array(rowid) AS rows FROM "${name}" WHERE firm = ? AND deleted = 0`,
      );
      return JSON.parse(found.get(firm).rows);
    });
  }

  /** Whether what is read ahead might push out what was read ahead before. */
  get isHalfFull(): boolean {
    return this.#records.isHalfFull;
  }

  readOne<N extends TableName>(
    name: N,
    firm: string,
    id: string,
    among?: Condition,
    which: "there" | "deleted too" = "there",
  ): RecordOf<N> | undefined {
    const isThere = which === "there" ? "AND deleted = 0" : "";
    const row = this.sql(
      `SELECT data FROM "${name}" WHERE id = ? AND firm = ? ${isThere} ${among ? `AND ${among.sql}` : ""}`,
    ).get(id, firm, ...(among?.values ?? [])) as { data: string } | undefined;
    return row && JSON.parse(row.data);
  }

  write<N extends TableName>(name: N, firm: string, record: RecordOf<N>, deleted = false): void {
    this.#change(name, firm, () => {
      const written = this.sql(
        `INSERT INTO "${name}" (id, firm, deleted, data) VALUES (?, ?, ?, ?)
         ON CONFLICT (id) DO UPDATE SET data = excluded.data, deleted = excluded.deleted WHERE firm = excluded.firm
         RETURNING rowid AS row`,
      ).get(record.id, firm, Number(deleted), JSON.stringify(record)) as { row: number } | undefined;
      if (!written) throw new Error(`A record of another firm has the id ${record.id}.`);
      this.#records.forget(firm, name, written.row);
      this.#parts.at(-1)!.rows.push([firm, name, written.row]);
      for (const field of tableOf(name).lists) {
        const side = listTable(name, field);
        this.sql(`DELETE FROM ${side} WHERE id = ?`).run(record.id);
        if (deleted) continue;
        const entries = record[field as keyof RecordOf<N>] as string[] | undefined;
        for (const entry of new Set(entries?.length ? entries : [NO_ENTRY])) {
          this.sql(`INSERT INTO ${side} (value, id) VALUES (?, ?)`).run(entry, record.id);
        }
      }
      for (const numbering of this.#numbers.get(`${firm} ${name}`)?.values() ?? []) {
        const number = numberIn(
          String(record[numbering.field as keyof RecordOf<N>] ?? ""),
          numbering.beginning,
        );
        const isGivenOut = number === numbering.last + 1 || number <= LARGEST_TYPED_NUMBER;
        if (isGivenOut && number > numbering.last) numbering.last = number;
      }
    });
  }

  /** Says that what a table's records show has changed, though they are as they were. */
  touch(name: TableName, firm: string): void {
    this.#change(name, firm, () => {});
  }

  /** Forgets a record for good: what nothing refers to, such as a spent token. */
  forget(name: TableName, firm: string, id: string): void {
    this.#change(name, firm, () => {
      this.sql(`DELETE FROM "${name}" WHERE id = ? AND firm = ?`).run(id, firm);
    });
  }

  /** Forgets all that a firm ever kept, but for some tables. */
  forgetFirm(firm: string, kept: readonly TableName[] = []): void {
    this.together(() => {
      for (const name of ["audit", "files"]) this.sql(`DELETE FROM "${name}" WHERE firm = ?`).run(firm);
      for (const name of tableNames) {
        if (kept.includes(name)) continue;
        this.#change(name, firm, () => this.sql(`DELETE FROM "${name}" WHERE firm = ?`).run(firm));
        this.#forgetKnown(name, firm);
        this.#records.forgetTable(firm, name);
      }
      this.#workedOut.delete(firm);
    });
  }

  /** Ids with the names that others show for them, deleted records included. */
  names(name: TableName, firm: string): ReadonlyMap<string, string> {
    return this.#ofEach(name, firm, "names", tableOf(name).name, (values) =>
      values.filter(Boolean).join(" "),
    );
  }

  /** Ids with some fields of their records, deleted ones included. */
  details<N extends TableName, F extends keyof RecordOf<N> & string>(
    name: N,
    firm: string,
    fields: readonly F[],
  ): ReadonlyMap<string, Pick<RecordOf<N>, F>> {
    return this.#ofEach(name, firm, fields.join(), fields, (values) => {
      const held = fields.map((field, index) => [field, values[index] ?? undefined]);
      return Object.fromEntries(held);
    });
  }

  /** The same of some records alone. They are others each time, so nothing is kept. */
  detailsOf<N extends TableName, F extends keyof RecordOf<N> & string>(
    name: N,
    firm: string,
    where: Where<N>,
    fields: readonly F[],
  ): ReadonlyMap<string, Pick<RecordOf<N>, F>> {
    const { conditions, values } = soughtIn(name, where);
    const held = fields.map((field) => `'${field}', data -> '$.${field}'`);
    const rows = this.sql(
      `SELECT id, json_object(${held.join(", ")}) AS held FROM "${name}" WHERE ${conditions.join(" AND ")} AND +firm = ?`,
    ).all(...values, firm) as { id: string; held: string }[];
    return new Map(rows.map((row) => [row.id, JSON.parse(row.held)]));
  }

  /** Read once, and kept until the table changes: whoever joins names asks for them again and again. */
  #ofEach<V>(
    name: TableName,
    firm: string,
    purpose: string,
    fields: readonly string[],
    describe: (values: unknown[]) => V,
  ): ReadonlyMap<string, V> {
    const key = `${firm} ${name} ${purpose}`;
    const version = this.version(firm, name);
    const known = this.#known.get(key);
    if (known?.version === version) return known.values as ReadonlyMap<string, V>;
    const held = fields.map((field) => `data -> '$.${field}'`);
    const rows = this.sql(
      `SELECT id, json_array(${held.join(", ")}) AS held FROM "${name}" WHERE firm = ?`,
    ).all(firm) as { id: string; held: string }[];
    const texts = new Map(rows.map((row) => [row.id, row.held]));
    const isKnown = ({ id, held: text }: (typeof rows)[number]) => known?.texts.get(id) === text;
    // What stayed the same is the same object, so that what was made with it still holds.
    const valueIn = (row: (typeof rows)[number]) =>
      isKnown(row) ? known?.values.get(row.id) : describe(JSON.parse(row.held));
    const isSame = known?.texts.size === rows.length && rows.every(isKnown);
    const values = isSame ? known.values : new Map(rows.map((row) => [row.id, valueIn(row)]));
    this.#known.set(key, { version, texts, values });
    return values as ReadonlyMap<string, V>;
  }

  /**
   * The number after the highest in codes that begin alike: 12 after "CL-0011". Deleted records count, since what once
   * had a code may still be named by it.
   */
  nextNumber(name: TableName, firm: string, field: string, beginning: string): number {
    const place = `${firm} ${name}`;
    const numberings = this.#numbers.get(place) ?? new Map();
    this.#numbers.set(place, numberings);
    let numbering = numberings.get(`${field} ${beginning}`);
    if (!numbering) {
      numbering = { field, beginning, last: this.#lastTypedNumber(name, firm, field, beginning) };
      numberings.set(`${field} ${beginning}`, numbering);
    }
    // Beyond what can be typed, only what was given out before this start is there already.
    const isTaken = (number: number) =>
      this.sql(`SELECT 1 FROM "${name}" WHERE ${column(field)} = ? AND firm = ?`).get(
        beginning + number,
        firm,
      );
    while (numbering.last >= LARGEST_TYPED_NUMBER && isTaken(numbering.last + 1)) numbering.last += 1;
    return numbering.last + 1;
  }

  #lastTypedNumber(name: TableName, firm: string, field: string, beginning: string): number {
    const code = column(field);
    // Left to itself, SQLite reads every record of the firm.
    const { last } = this.sql(
      `SELECT MAX(CAST(substr(${code}, ?) AS INTEGER)) AS last FROM "${name}"
       INDEXED BY "${name} by ${field}" WHERE ${code} >= ? AND ${code} < ? AND length(${code}) <= ? AND firm = ?`,
    ).get(
      beginning.length + 1,
      beginning,
      `${beginning}:`,
      beginning.length + String(LARGEST_TYPED_NUMBER).length,
      firm,
    ) as { last: number | null };
    return last ?? 0;
  }

  #change(name: TableName, firm: string, run: () => void): void {
    this.within(() => {
      run();
      this.#versions.set(`${firm} ${name}`, this.version(firm, name) + 1);
      const { changes } = this.#parts.at(-1)!;
      const changed = changes.get(firm) ?? new Set();
      changes.set(firm, changed.add(name));
    });
  }

  #forgetKnown(name: TableName, firm: string): void {
    this.#versions.set(`${firm} ${name}`, this.version(firm, name) + 1);
    this.#numbers.delete(`${firm} ${name}`);
  }
}

/** 12 in "CL-0012" for "CL-", and 0 in what begins otherwise or goes on with anything but digits. */
function numberIn(code: string, beginning: string): number {
  const digits = code.slice(beginning.length);
  const isNumbered = code.toUpperCase().startsWith(beginning.toUpperCase()) && /^\d+$/.test(digits);
  return isNumbered ? Number(digits) : 0;
}
