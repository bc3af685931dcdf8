import {
  column,
  type Database,
  inTransaction,
  listTable,
  openDatabase,
  orderOf,
  searchColumn,
} from "./database";
import { Files } from "./files";
import { type LogEntry, readEntries, writeEntry } from "./log";
import { Reading } from "./reading";
import { Refusal } from "./refusal";
import { type RecordOf, type Table, type TableName, tables, type Where } from "./tables";

/** Where the records live that belong to the whole server. */
const SERVER = "";

/** Who does something, and when. */
export interface Actor {
  /** Null for what the server does of its own accord. */
  id: string | null;
  now: () => string;
}

interface PageQuery {
  limit: number;
  cursor?: string | null;
  /** Only records that hold each of these words in a field that their table is searched by. */
  q?: string;
}
export interface Page<R> {
  items: R[];
  cursor: string | null;
  hasMore: boolean;
}

type Value = string | number | null;
function asValue(value: unknown): Value {
  if (value instanceof Set) return JSON.stringify([...value]);
  return typeof value === "boolean" ? Number(value) : (value as Value);
}
const likeText = (text: string) => `%${text.replace(/[\\%_]/g, "\\$&")}%`;

/** All the server keeps, in one file. */
export class Store {
  readonly #database: Database;
  readonly #statements = new Map<string, ReturnType<Database["prepare"]>>();
  /** How often the records of a firm's table have changed since the start. */
  readonly #versions = new Map<string, number>();
  readonly #names = new Map<string, { version: number; names: ReadonlyMap<string, string> }>();
  #changed = new Map<string, Set<TableName>>();
  #isInTransaction = false;

  /** Called after a commit with what changed in which firm. */
  onChange: (firmId: string, changed: ReadonlySet<TableName>) => void = () => {};

  constructor(folder: string) {
    this.#database = openDatabase(folder);
  }

  close(): void {
    this.#database.close();
  }

  /** What belongs to the whole server: firms, sessions, codes. */
  get server(): Records {
    return new Records(this, SERVER);
  }

  /** One firm's records, and nobody else's. */
  firm(id: string, actor: Actor): Firm {
    return new Firm(this, id, actor);
  }

  /** Looks through every firm. Only signing in may, which doesn't know the firm yet. */
  inEveryFirm<N extends TableName>(table: N, where: Where<N>): RecordOf<N>[] {
    return this.read(table, undefined, where);
  }

  /** All of it happens, or nothing. */
  together<T>(run: () => T): T {
    if (this.#isInTransaction) return run();
    this.#isInTransaction = true;
    let changed: Map<string, Set<TableName>>;
    let result: T;
    try {
      result = inTransaction(this.#database, run);
    } finally {
      this.#isInTransaction = false;
      changed = this.#changed;
      this.#changed = new Map();
    }
    for (const [firm, names] of changed) this.onChange(firm, names);
    return result;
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

  read<N extends TableName>(
    name: N,
    firm: string | undefined,
    where: Where<N>,
    { after, limit, words = [] }: { after?: Value[]; limit?: number; words?: string[] } = {},
  ): RecordOf<N>[] {
    const table: Table<unknown, string, string> = tables[name];
    const { field, way } = orderOf(table);
    const conditions = ["deleted = 0"];
    const values: Value[] = [];
    if (firm !== undefined) {
      conditions.push("firm = ?");
      values.push(firm);
    }
    for (const [key, value] of Object.entries(where)) {
      if (value === undefined) continue;
      const matches = value instanceof Set ? "IN (SELECT value FROM json_each(?))" : "IS ?";
      if (key === "id") conditions.push(`id ${matches}`);
      else if (!table.lists.includes(key)) conditions.push(`${column(key)} ${matches}`);
      else conditions.push(`id IN (SELECT id FROM ${listTable(name, key)} WHERE value ${matches})`);
      values.push(asValue(value));
    }
    for (const word of words) {
      conditions.push(`${searchColumn(table)} LIKE ? ESCAPE '\\'`);
      values.push(likeText(word));
    }
    if (after) {
      conditions.push(`(${column(field)}, id) ${way === "ASC" ? ">" : "<"} (?, ?)`);
      values.push(...after);
    }
    const rows = this.sql(
      `SELECT data FROM "${name}" WHERE ${conditions.join(" AND ")}
       ORDER BY ${column(field)} ${way}, id ${way} ${limit === undefined ? "" : `LIMIT ${limit}`}`,
    ).all(...values) as { data: string }[];
    return rows.map(({ data }) => JSON.parse(data));
  }

  readOne<N extends TableName>(name: N, firm: string, id: string): RecordOf<N> | undefined {
    const row = this.sql(`SELECT data FROM "${name}" WHERE id = ? AND firm = ? AND deleted = 0`).get(
      id,
      firm,
    ) as { data: string } | undefined;
    return row && JSON.parse(row.data);
  }

  write<N extends TableName>(name: N, firm: string, record: RecordOf<N>, deleted = false): void {
    this.together(() => {
      const { changes } = this.sql(
        `INSERT INTO "${name}" (id, firm, deleted, data) VALUES (?, ?, ?, ?)
         ON CONFLICT (id) DO UPDATE SET data = excluded.data, deleted = excluded.deleted WHERE firm = excluded.firm`,
      ).run(record.id, firm, Number(deleted), JSON.stringify(record));
      if (changes === 0) throw new Error(`A record of another firm has the id ${record.id}.`);
      for (const field of tables[name].lists as readonly string[]) {
        const side = listTable(name, field);
        this.sql(`DELETE FROM ${side} WHERE id = ?`).run(record.id);
        const entries = record[field as keyof RecordOf<N>] as string[] | undefined;
        for (const entry of new Set(deleted ? [] : entries)) {
          this.sql(`INSERT INTO ${side} (value, id) VALUES (?, ?)`).run(entry, record.id);
        }
      }
      this.#touch(name, firm);
    });
  }

  /** Forgets a record for good: what nothing refers to, such as a spent token. */
  forget(name: TableName, firm: string, id: string): void {
    this.together(() => {
      this.sql(`DELETE FROM "${name}" WHERE id = ? AND firm = ?`).run(id, firm);
      this.#touch(name, firm);
    });
  }

  /** Forgets all that a firm ever kept. */
  forgetFirm(firm: string): void {
    this.together(() => {
      for (const name of [...Object.keys(tables), "audit", "files"]) {
        this.sql(`DELETE FROM "${name}" WHERE firm = ?`).run(firm);
      }
      for (const name of Object.keys(tables) as TableName[]) this.#touch(name, firm);
    });
  }

  /** Ids with the names that others show for them, deleted records included. */
  names(name: TableName, firm: string): ReadonlyMap<string, string> {
    const key = `${firm} ${name}`;
    const version = this.version(firm, name);
    const known = this.#names.get(key);
    if (known?.version === version) return known.names;
    const field = (tables[name] as Table<unknown, string, string>).name;
    const rows = this.sql(
      `SELECT id, json_extract(data, '$.${field}') AS name FROM "${name}" WHERE firm = ?`,
    ).all(firm);
    const names = new Map((rows as { id: string; name: string }[]).map((row) => [row.id, row.name]));
    this.#names.set(key, { version, names });
    return names;
  }

  /** The highest number in codes that begin alike. Deleted records count: what once had a code may still be named by it. */
  lastNumber(name: TableName, firm: string, field: string, beginning: string): number {
    const code = column(field);
    // Left to itself, SQLite reads every record of the firm.
    const { last } = this.sql(
      `SELECT MAX(CAST(substr(${code}, ?) AS INTEGER)) AS last FROM "${name}"
       INDEXED BY "${name} by ${field}" WHERE ${code} >= ? AND ${code} < ? AND length(${code}) < ? AND firm = ?`,
    ).get(beginning.length + 1, beginning, `${beginning}:`, beginning.length + 10, firm) as {
      last: number | null;
    };
    return last ?? 0;
  }

  #touch(name: TableName, firm: string): void {
    this.#versions.set(`${firm} ${name}`, this.version(firm, name) + 1);
    const changed = this.#changed.get(firm) ?? new Set();
    this.#changed.set(firm, changed.add(name));
  }
}

/** The records of one owner: a firm, or the server itself. */
export class Records {
  /** What was read so far, so that a finished answer can be kept until it changes. */
  readonly reading = new Reading();

  constructor(
    protected readonly store: Store,
    readonly id: string,
  ) {}

  get<N extends TableName>(table: N, id: string): RecordOf<N> | undefined {
    this.see(table);
    return this.store.readOne(table, this.id, id);
  }

  /** The record, or a refusal that says that the thing, such as "This client", isn't there. */
  need<N extends TableName>(table: N, id: string, thing: string): RecordOf<N> {
    const record = this.get(table, id);
    if (!record) throw new Refusal("not_found", `${thing} doesn't exist any more.`);
    return record;
  }

  list<N extends TableName>(table: N, where: Where<N> = {} as Where<N>): RecordOf<N>[] {
    this.see(table);
    return this.store.read(table, this.id, where);
  }

  find<N extends TableName>(table: N, where: Where<N>): RecordOf<N> | undefined {
    this.see(table);
    return this.store.read(table, this.id, where, { limit: 1 })[0];
  }

  /** The last code that was given out, as a number: 12 for "CL-0012". */
  lastNumber<N extends TableName>(table: N, field: keyof Where<N> & string, beginning: string): number {
    this.see(table);
    return this.store.lastNumber(table, this.id, field, beginning);
  }

  write<N extends TableName>(table: N, record: RecordOf<N>): RecordOf<N> {
    this.store.write(table, this.id, record);
    return record;
  }

  /** Takes a record out of all lists. What refers to it still shows its name. */
  hide<N extends TableName>(table: N, record: RecordOf<N>): void {
    this.store.write(table, this.id, record, true);
  }

  forget(table: TableName, id: string): void {
    this.store.forget(table, this.id, id);
  }

  together<T>(run: () => T): T {
    return this.store.together(run);
  }

  protected see(table: TableName): void {
    const { tables } = this.reading;
    if (!tables.has(table)) tables.set(table, this.store.version(this.id, table));
  }
}

/** One firm's records and files, with the log of who changed what. */
export class Firm extends Records {
  readonly files: Files;

  constructor(
    store: Store,
    id: string,
    private readonly actor: Actor,
  ) {
    super(store, id);
    this.files = new Files(store, id);
  }

  /** One page in the table's order. The cursor is the last record's place, so it holds while others come and go. */
  page<N extends TableName>(
    table: N,
    { limit, cursor, q = "" }: PageQuery,
    where: Where<N> = {} as Where<N>,
  ): Page<RecordOf<N>> {
    this.see(table);
    const after = cursor ? readCursor(cursor) : undefined;
    const found = this.store.read(table, this.id, where, {
      after,
      limit: limit + 1,
      words: q.split(/\s+/).filter(Boolean),
    });
    const items = found.slice(0, limit);
    const hasMore = found.length > limit;
    const last = items.at(-1);
    return { items, hasMore, cursor: hasMore && last ? cursorAfter(table, last) : null };
  }

  names(table: TableName): ReadonlyMap<string, string> {
    this.see(table);
    return this.store.names(table, this.id);
  }

  /** Writes a record and says so in the log. Open windows hear of it. */
  change<N extends TableName>(table: N, record: RecordOf<N>, entry: Omit<LogEntry, "entityId">): RecordOf<N> {
    this.together(() => {
      this.store.write(table, this.id, record);
      this.log({ ...entry, entityId: record.id });
    });
    return record;
  }

  /** Hides a record and says so in the log. */
  remove<N extends TableName>(table: N, record: RecordOf<N>, entry: Omit<LogEntry, "entityId">): void {
    this.together(() => {
      this.hide(table, record);
      this.log({ ...entry, entityId: record.id });
    });
  }

  /** An entry of its own, for what concerns many records at once or none. */
  log(entry: LogEntry): void {
    writeEntry(this.store, this.id, this.actor, entry);
  }

  entries(query: Parameters<typeof readEntries>[2]): ReturnType<typeof readEntries> {
    return readEntries(this.store, this.id, query);
  }
}

/** The cursor of the page that follows this record. */
export function cursorAfter<N extends TableName>(table: N, record: RecordOf<N>): string {
  const { field } = orderOf(tables[table]);
  return writeCursor([record[field as keyof RecordOf<N>] as Value, record.id]);
}

const writeCursor = (place: Value[]) => Buffer.from(JSON.stringify(place)).toString("base64url");
function readCursor(cursor: string): Value[] {
  try {
    const place = JSON.parse(Buffer.from(cursor, "base64url").toString());
    if (Array.isArray(place) && place.length === 2) return place;
  } catch {
    // Falls through to the refusal.
  }
  throw new Refusal("validation_failed", "This list can't be continued. Load it again from the start.");
}
