import {
  closeDatabase,
  type Database,
  EMPTY_LIST,
  fieldColumnName,
  getSortOrder,
  inSavepoint,
  inTransaction,
  lookupTableName,
  openDatabase,
  searchColumnName,
} from "./database";
import { type Actor, UnrestrictedFirm } from "./firm";
import { RecordCache } from "./recordCache";
import { type RecordOf, type TableName, tableNames, tableOf, type Where } from "./tables";
import type { RecordCondition } from "./visibility";

/** Records that belong to no firm, such as sign-in sessions, are stored under this id. */
const SERVER_FIRM_ID = "";

export type SqlValue = string | number | null;
function toSqlValue(value: unknown): SqlValue {
  if (value instanceof Set) return JSON.stringify([...value]);
  return typeof value === "boolean" ? Number(value) : (value as SqlValue);
}
const likePattern = (text: string) => `%${text.replace(/[\\%_]/g, "\\$&")}%`;

/**
 * Users can also enter codes themselves. Higher numbers in these codes don't affect the next automatic number, because
 * a typo such as "CL-999999999" would push it too far.
 */
const MAX_TYPED_NUMBER = 9_999_999;

const NO_LIMIT = -1;

/** `instr` rules out most records, so that SQLite parses the JSON of only a few. */
const HAS_ENCRYPTED_TEXT = `instr(data, '"sealed":"') AND data ->> '$.sealed' <> ''`;

interface ReadOptions {
  between?: readonly [first: SqlValue, last: SqlValue];
  /** The position of the previous page's last record: the value that the table is sorted by, and the record's id. */
  after?: SqlValue[];
  limit?: number;
  words?: string[];
  condition?: RecordCondition;
}

/** The changed tables of each firm, by the firm's id. */
type ChangedTables = Map<string, Set<TableName>>;
/** The running transaction, or a savepoint within it. */
interface TransactionPart {
  changes: ChangedTables;
  /** The written rows. They leave the record cache if the changes are undone. */
  rows: [firmId: string, tableName: TableName, row: number][];
  afterCommit: (() => void)[];
}

interface CachedFields {
  version: number;
  texts: ReadonlyMap<string, string>;
  values: ReadonlyMap<string, unknown>;
}

type MemoizedValues = Map<(firm: UnrestrictedFirm) => unknown, { from: UnrestrictedFirm; value: unknown }>;

function whereConditions<N extends TableName>(
  tableName: N,
  where: Where<N>,
): { conditions: string[]; values: SqlValue[] } {
  const conditions: string[] = [];
  const values: SqlValue[] = [];
  for (const [key, value] of Object.entries(where)) {
    if (value === undefined) continue;
    if (Array.isArray(value)) {
      conditions.push(`${fieldColumnName(key)} BETWEEN ? AND ?`);
      values.push(...value);
      continue;
    }
    const matches = value instanceof Set ? "IN (SELECT value FROM json_each(?))" : "IS ?";
    if (key === "id") conditions.push(`id ${matches}`);
    else if (!tableOf(tableName).lists.includes(key)) conditions.push(`${fieldColumnName(key)} ${matches}`);
    else conditions.push(`id IN (SELECT id FROM ${lookupTableName(tableName, key)} WHERE value ${matches})`);
    values.push(toSqlValue(value));
  }
  return { conditions, values };
}

/** The server's database: records, files and audit logs of all firms. */
export class Store {
  readonly #database: Database;
  readonly #statements = new Map<string, ReturnType<Database["prepare"]>>();
  /** Counts the changes of each firm's tables since the server started. */
  readonly #versions = new Map<string, number>();
  /** Results of `namesById()` and `detailsById()`, by firm, table and fields. */
  readonly #cachedFields = new Map<string, CachedFields>();
  /** Results of `UnrestrictedFirm.memoized()`, by firm. */
  readonly #memoized = new Map<string, MemoizedValues>();
  readonly #recordCache = new RecordCache((tableName, rows) =>
    this.prepare(
      `SELECT rowid AS row, data FROM "${tableName}" WHERE rowid IN (SELECT value FROM json_each(?))`,
    ).all(JSON.stringify(rows)),
  );
  /** The highest numbers in codes such as "CL-0012", by firm and table, then by field and prefix. */
  readonly #lastNumbers = new Map<string, Map<string, { field: string; prefix: string; last: number }>>();
  /** The running transaction and its nested savepoints, the innermost last. */
  readonly #transactionParts: TransactionPart[] = [];

  /** Called after each commit, once for each firm that has changes. */
  onChange: (firmId: string, changed: ReadonlySet<TableName>) => void = () => {};

  /** Called after a commit, once for each new entry of the audit log. */
  onEntry: () => void = () => {};

  constructor(private readonly folder: string) {
    this.#database = openDatabase(folder);
  }

  close(): void {
    closeDatabase(this.#database, this.folder);
  }

  /** Records that belong to no firm: the list of firms, sessions and one-time codes. */
  get server(): UnrestrictedFirm {
    return this.firm(SERVER_FIRM_ID, { id: null, now: () => new Date().toISOString() });
  }

  firm(id: string, actor: Actor): UnrestrictedFirm {
    return new UnrestrictedFirm(this, id, actor);
  }

  /** For sign-in, where the user's firm isn't known yet. */
  findInAllFirms<N extends TableName>(table: N, where: Where<N>): RecordOf<N>[] {
    return this.read(table, undefined, where);
  }

  /** Undoes all changes if `run` throws an error. A nested call undoes only its own changes. */
  runInTransaction<T>(run: () => T): T {
    const outer = this.#transactionParts.at(-1);
    const { changes, rows, afterCommit }: TransactionPart = { changes: new Map(), rows: [], afterCommit: [] };
    this.#transactionParts.push({ changes, rows, afterCommit });
    let result: T;
    try {
      result = (outer ? inSavepoint : inTransaction)(this.#database, run);
    } catch (error) {
      // The caches may contain names and numbers that were never saved.
      for (const [firmId, changedTables] of changes) {
        for (const tableName of changedTables) this.#clearCaches(tableName, firmId);
      }
      for (const row of rows) this.#recordCache.removeRow(...row);
      throw error;
    } finally {
      this.#transactionParts.pop();
    }
    for (const [firmId, changedTables] of changes) {
      if (outer) outer.changes.set(firmId, new Set([...(outer.changes.get(firmId) ?? []), ...changedTables]));
      else this.#runAfterCommit(() => this.onChange(firmId, changedTables));
    }
    if (outer) {
      outer.afterCommit.push(...afterCommit);
      for (const row of rows) outer.rows.push(row);
    } else for (const run of afterCommit) this.#runAfterCommit(run);
    return result;
  }

  /** An error is only printed here, because the caller's changes are already saved. */
  #runAfterCommit(run: () => void): void {
    try {
      run();
    } catch (error) {
      console.error(error);
    }
  }

  /**
   * Runs within the current transaction, or starts one. It is faster than a nested `runInTransaction()`, because it has
   * no savepoint. Its changes can't be undone alone, so use it only for changes that are never refused halfway.
   */
  joinTransaction<T>(run: () => T): T {
    return this.#transactionParts.length > 0 ? run() : this.runInTransaction(run);
  }

  /** Calls `run` once the current transaction is committed, and never if it is undone. */
  afterCommit(run: () => void): void {
    const part = this.#transactionParts.at(-1);
    if (part) part.afterCommit.push(run);
    else this.#runAfterCommit(run);
  }

  /** Any text that is encrypted with the server's key. All tables store such texts in a field called `sealed`. */
  findEncryptedText(): string | undefined {
    for (const tableName of tableNames) {
      const row = this.prepare(
        `SELECT data ->> '$.sealed' AS sealed FROM "${tableName}"
         WHERE ${HAS_ENCRYPTED_TEXT} LIMIT 1`,
      ).get() as { sealed: string } | undefined;
      if (row) return row.sealed;
    }
    return undefined;
  }

  /** Returns the number of cleared texts. */
  clearEncryptedTexts(): number {
    return inTransaction(this.#database, () =>
      tableNames
        .map((tableName) =>
          this.prepare(
            `UPDATE "${tableName}" SET data = json_set(data, '$.sealed', '') WHERE ${HAS_ENCRYPTED_TEXT}`,
          ).run(),
        )
        .reduce((sum, { changes }) => sum + Number(changes), 0),
    );
  }

  copyDatabaseTo(file: string): void {
    this.prepare("VACUUM INTO ?").run(file);
  }

  memoizedValues(firmId: string): MemoizedValues {
    const cached = this.#memoized.get(firmId) ?? new Map();
    this.#memoized.set(firmId, cached);
    return cached;
  }

  tableVersion(firmId: string, table: TableName): number {
    return this.#versions.get(`${firmId} ${table}`) ?? 0;
  }

  prepare(sql: string) {
    let statement = this.#statements.get(sql);
    if (!statement) {
      statement = this.#database.prepare(sql);
      this.#statements.set(sql, statement);
    }
    return statement;
  }

  /** Records of a complete list are cached and frozen, because all callers share them. */
  read<N extends TableName>(
    tableName: N,
    firmId: string | undefined,
    where: Where<N>,
    { between, after, limit = NO_LIMIT, words = [], condition }: ReadOptions = {},
  ): RecordOf<N>[] {
    const table = tableOf(tableName);
    const { field, direction } = getSortOrder(table);
    const conditions = ["deleted = 0"];
    const values: SqlValue[] = [];
    if (firmId !== undefined) {
      conditions.push("firm = ?");
      values.push(firmId);
    }
    const lookup = whereConditions(tableName, where);
    conditions.push(...lookup.conditions);
    values.push(...lookup.values);
    if (between) {
      conditions.push(`${fieldColumnName(field)} BETWEEN ? AND ?`);
      values.push(...between);
    }
    for (const word of words) {
      conditions.push(`${searchColumnName(table)} LIKE ? ESCAPE '\\'`);
      values.push(likePattern(word));
    }
    if (after) {
      conditions.push(`(${fieldColumnName(field)}, id) ${direction === "ASC" ? ">" : "<"} (?, ?)`);
      values.push(...after);
    }
    const matchesFewRecords =
      Object.values(where).some((value) => value instanceof Set) || (condition && conditions.length === 2);
    // The plus signs make SQLite look up these few records, instead of reading all records of the firm in order. For
    // ranges and pages, reading in order is faster.
    const isCompleteList = firmId !== undefined && !between && limit === NO_LIMIT;
    if (matchesFewRecords && isCompleteList) conditions.splice(0, 2, "+deleted = 0", "+firm = ?");
    if (condition) {
      conditions.push(condition.sql);
      values.push(...condition.values);
    }
    // Without this hint, SQLite would read the records of all years to find those of a few days.
    const rangeField = Object.keys(where).find((key) => Array.isArray(where[key as keyof Where<N>]));
    const index = rangeField ? `INDEXED BY "${tableName} by ${rangeField}"` : "";
    const query = `FROM "${tableName}" ${index} WHERE ${conditions.join(" AND ")}
      ORDER BY ${fieldColumnName(field)} ${direction}, id ${direction} LIMIT ?`;
    // Only complete lists of one firm are cached.
    if (limit !== NO_LIMIT || firmId === undefined) {
      const records = this.prepare(`SELECT data ${query}`).all(...values, limit) as { data: string }[];
      return records.map(({ data }) => JSON.parse(data));
    }
    // One JSON text with all row numbers, because passing thousands of rows takes longer than finding them.
    const { rows } = this.prepare(
      `SELECT json_group_array(row) AS rows FROM (SELECT rowid AS row ${query})`,
    ).get(...values, limit);
    return this.#recordCache.getRecords(firmId, tableName, JSON.parse(rows)) as RecordOf<N>[];
  }

  /** Loads a table into the record cache in slices, so that other requests can run in between. */
  preload(tableName: TableName, firmId: string): Promise<void> {
    return this.#recordCache.preload(firmId, tableName, () => {
      const findRows = this.prepare(
        `SELECT json_group_array(rowid) AS rows FROM "${tableName}" WHERE firm = ? AND deleted = 0`,
      );
      return JSON.parse(findRows.get(firmId).rows);
    });
  }

  /** Whether preloading another table could push preloaded ones out of the cache. */
  get isCacheHalfFull(): boolean {
    return this.#recordCache.isHalfFull;
  }

  readOne<N extends TableName>(
    tableName: N,
    firmId: string,
    id: string,
    condition?: RecordCondition,
    records: "existing" | "including deleted" = "existing",
  ): RecordOf<N> | undefined {
    const notDeleted = records === "existing" ? "AND deleted = 0" : "";
    const row = this.prepare(
      `SELECT data FROM "${tableName}" WHERE id = ? AND firm = ? ${notDeleted} ${condition ? `AND ${condition.sql}` : ""}`,
    ).get(id, firmId, ...(condition?.values ?? [])) as { data: string } | undefined;
    return row && JSON.parse(row.data);
  }

  write<N extends TableName>(tableName: N, firmId: string, record: RecordOf<N>, deleted = false): void {
    this.#trackChange(tableName, firmId, () => {
      const written = this.prepare(
        `INSERT INTO "${tableName}" (id, firm, deleted, data) VALUES (?, ?, ?, ?)
         ON CONFLICT (id) DO UPDATE SET data = excluded.data, deleted = excluded.deleted WHERE firm = excluded.firm
         RETURNING rowid AS row`,
      ).get(record.id, firmId, Number(deleted), JSON.stringify(record)) as { row: number } | undefined;
      if (!written) throw new Error(`A record of another firm has the id ${record.id}.`);
      this.#recordCache.removeRow(firmId, tableName, written.row);
      this.#transactionParts.at(-1)!.rows.push([firmId, tableName, written.row]);
      for (const field of tableOf(tableName).lists) {
        const lookupTable = lookupTableName(tableName, field);
        this.prepare(`DELETE FROM ${lookupTable} WHERE id = ?`).run(record.id);
        if (deleted) continue;
        const entries = record[field as keyof RecordOf<N>] as string[] | undefined;
        for (const entry of new Set(entries?.length ? entries : [EMPTY_LIST])) {
          this.prepare(`INSERT INTO ${lookupTable} (value, id) VALUES (?, ?)`).run(entry, record.id);
        }
      }
      for (const series of this.#lastNumbers.get(`${firmId} ${tableName}`)?.values() ?? []) {
        const number = codeNumber(String(record[series.field as keyof RecordOf<N>] ?? ""), series.prefix);
        const isCounted = number === series.last + 1 || number <= MAX_TYPED_NUMBER;
        if (isCounted && number > series.last) series.last = number;
      }
    });
  }

  /** Reports a table as changed although its records are the same, because they show data of another table. */
  markChanged(tableName: TableName, firmId: string): void {
    this.#trackChange(tableName, firmId, () => {});
  }

  /** Only for records that no other record refers to, such as expired tokens. */
  deletePermanently(tableName: TableName, firmId: string, id: string): void {
    this.#trackChange(tableName, firmId, () => {
      this.prepare(`DELETE FROM "${tableName}" WHERE id = ? AND firm = ?`).run(id, firmId);
    });
  }

  /** Permanently deletes all data of a firm, except for `keptTables`. */
  deleteFirm(firmId: string, keptTables: readonly TableName[] = []): void {
    this.runInTransaction(() => {
      for (const tableName of ["audit", "files"])
        this.prepare(`DELETE FROM "${tableName}" WHERE firm = ?`).run(firmId);
      for (const tableName of tableNames) {
        if (keptTables.includes(tableName)) continue;
        this.#trackChange(tableName, firmId, () =>
          this.prepare(`DELETE FROM "${tableName}" WHERE firm = ?`).run(firmId),
        );
        this.#clearCaches(tableName, firmId);
        this.#recordCache.removeTable(firmId, tableName);
      }
      this.#memoized.delete(firmId);
    });
  }

  /** Includes deleted records, because other records still show their names. */
  namesById(tableName: TableName, firmId: string): ReadonlyMap<string, string> {
    return this.#readFieldsById(tableName, firmId, "names", tableOf(tableName).name, (values) =>
      values.filter(Boolean).join(" "),
    );
  }

  /** Includes deleted records. */
  detailsById<N extends TableName, F extends keyof RecordOf<N> & string>(
    tableName: N,
    firmId: string,
    fields: readonly F[],
  ): ReadonlyMap<string, Pick<RecordOf<N>, F>> {
    return this.#readFieldsById(tableName, firmId, fields.join(), fields, (values) => {
      const selectedFields = fields.map((field, index) => [field, values[index] ?? undefined]);
      return Object.fromEntries(selectedFields);
    });
  }

  /** Like `detailsById()`, but only for matching records. Not cached, because each call needs different ones. */
  detailsByIdWhere<N extends TableName, F extends keyof RecordOf<N> & string>(
    tableName: N,
    firmId: string,
    where: Where<N>,
    fields: readonly F[],
  ): ReadonlyMap<string, Pick<RecordOf<N>, F>> {
    const { conditions, values } = whereConditions(tableName, where);
    const selectedFields = fields.map((field) => `'${field}', data -> '$.${field}'`);
    const rows = this.prepare(
      `SELECT id, json_object(${selectedFields.join(", ")}) AS json FROM "${tableName}" WHERE ${conditions.join(" AND ")} AND +firm = ?`,
    ).all(...values, firmId) as { id: string; json: string }[];
    return new Map(rows.map((row) => [row.id, JSON.parse(row.json)]));
  }

  /** Cached until the table changes, because many answers show names of other records. */
  #readFieldsById<V>(
    tableName: TableName,
    firmId: string,
    fieldsKey: string,
    fields: readonly string[],
    describe: (values: unknown[]) => V,
  ): ReadonlyMap<string, V> {
    const key = `${firmId} ${tableName} ${fieldsKey}`;
    const version = this.tableVersion(firmId, tableName);
    const cached = this.#cachedFields.get(key);
    if (cached?.version === version) return cached.values as ReadonlyMap<string, V>;
    const selectedFields = fields.map((field) => `data -> '$.${field}'`);
    const rows = this.prepare(
      `SELECT id, json_array(${selectedFields.join(", ")}) AS json FROM "${tableName}" WHERE firm = ?`,
    ).all(firmId) as { id: string; json: string }[];
    const texts = new Map(rows.map((row) => [row.id, row.json]));
    const isKnown = ({ id, json }: (typeof rows)[number]) => cached?.texts.get(id) === json;
    // Unchanged values stay the same objects, so that results memoized from them remain valid.
    const valueIn = (row: (typeof rows)[number]) =>
      isKnown(row) ? cached?.values.get(row.id) : describe(JSON.parse(row.json));
    const isSame = cached?.texts.size === rows.length && rows.every(isKnown);
    const values = isSame ? cached.values : new Map(rows.map((row) => [row.id, valueIn(row)]));
    this.#cachedFields.set(key, { version, texts, values });
    return values as ReadonlyMap<string, V>;
  }

  /**
   * Returns 12 if "CL-0011" is the highest code with the prefix "CL-". Codes of deleted records aren't reused, because
   * other records may still show them.
   */
  nextNumber(tableName: TableName, firmId: string, field: string, prefix: string): number {
    const tableKey = `${firmId} ${tableName}`;
    const seriesOfTable = this.#lastNumbers.get(tableKey) ?? new Map();
    this.#lastNumbers.set(tableKey, seriesOfTable);
    let series = seriesOfTable.get(`${field} ${prefix}`);
    if (!series) {
      series = { field, prefix, last: this.#highestCodeNumber(tableName, firmId, field, prefix) };
      seriesOfTable.set(`${field} ${prefix}`, series);
    }
    // Codes above MAX_TYPED_NUMBER that were assigned before the server started aren't counted in `last`.
    const isTaken = (number: number) =>
      this.prepare(`SELECT 1 FROM "${tableName}" WHERE ${fieldColumnName(field)} = ? AND firm = ?`).get(
        prefix + number,
        firmId,
      );
    while (series.last >= MAX_TYPED_NUMBER && isTaken(series.last + 1)) series.last += 1;
    return series.last + 1;
  }

  #highestCodeNumber(tableName: TableName, firmId: string, field: string, prefix: string): number {
    const code = fieldColumnName(field);
    // Without this hint, SQLite would read every record of the firm.
    const { last } = this.prepare(
      `SELECT MAX(CAST(substr(${code}, ?) AS INTEGER)) AS last FROM "${tableName}"
       INDEXED BY "${tableName} by ${field}" WHERE ${code} >= ? AND ${code} < ? AND length(${code}) <= ? AND firm = ?`,
    ).get(
      prefix.length + 1,
      prefix,
      `${prefix}:`,
      prefix.length + String(MAX_TYPED_NUMBER).length,
      firmId,
    ) as { last: number | null };
    return last ?? 0;
  }

  #trackChange(tableName: TableName, firmId: string, run: () => void): void {
    this.joinTransaction(() => {
      run();
      this.#versions.set(`${firmId} ${tableName}`, this.tableVersion(firmId, tableName) + 1);
      const { changes } = this.#transactionParts.at(-1)!;
      const changed = changes.get(firmId) ?? new Set();
      changes.set(firmId, changed.add(tableName));
    });
  }

  #clearCaches(tableName: TableName, firmId: string): void {
    this.#versions.set(`${firmId} ${tableName}`, this.tableVersion(firmId, tableName) + 1);
    this.#lastNumbers.delete(`${firmId} ${tableName}`);
  }
}

/**
 * Returns 12 for "CL-0012" with the prefix "CL-". Returns 0 if the prefix differs, or if anything but digits follows
 * it.
 */
function codeNumber(code: string, prefix: string): number {
  const digits = code.slice(prefix.length);
  const isNumbered = code.toUpperCase().startsWith(prefix.toUpperCase()) && /^\d+$/.test(digits);
  return isNumbered ? Number(digits) : 0;
}
