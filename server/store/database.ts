import {
  closeSync,
  existsSync,
  openSync,
  readFileSync,
  readSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { DatabaseSync } from "@photostructure/sqlite";
import { StartupError } from "./startupErrors";
import { tableNames, tableOf } from "./tables";
import type { AnyTable } from "./tables/table";
import { upgrades } from "./upgrades";

export type Database = InstanceType<typeof DatabaseSync>;

/** The name of the computed column for a field of the record's JSON: "$clientId". */
export const fieldColumnName = (field: string) => `"$${field}"`;
/** The name of the computed column that contains all `search` fields of a record, one on each line. */
export const searchColumnName = ({ search }: AnyTable) => fieldColumnName(search.join("+"));
/** The table in which records are looked up by a single entry of a list field: "tasks.assigneeIds". */
export const lookupTableName = (table: string, field: string) => `"${table}.${field}"`;
/** Stored as the only entry of an empty list, so that records with an empty list can be looked up too. */
export const EMPTY_LIST = "";
export const getSortOrder = ({ order }: AnyTable) =>
  order.startsWith("-") ? { field: order.slice(1), direction: "DESC" } : { field: order, direction: "ASC" };

/** Long enough for a server that is shutting down to release the database. */
const LOCK_TIMEOUT_MS = 2000;

/** Opens the database with an exclusive lock, creates missing tables and columns, and runs new upgrades. */
export function openDatabase(folder: string): Database {
  const file = join(folder, "kavlo.db");
  // Look for the `-wal` file first. Another server that is starting marks the database as open before it creates that
  // file, so its file is never deleted here.
  if (existsSync(`${file}-wal`) && isCleanlyClosed(file)) rmSync(`${file}-wal`);
  // Must be compared before the database is opened, which changes the file.
  const isUnchangedSinceClose = readClosedState(file) === fileState(file);
  const database = new DatabaseSync(file, { timeout: LOCK_TIMEOUT_MS });
  try {
    // The lock keeps other servers out during the check. A damaged database isn't switched to WAL mode.
    database.exec("PRAGMA locking_mode = EXCLUSIVE; BEGIN EXCLUSIVE;");
    if (!isUnchangedSinceClose) checkIntegrity(database, folder);
    if (countDoneUpgrades(database) > upgrades.length) throw new StartupError("newer", folder);
    database.exec("COMMIT; PRAGMA journal_mode = WAL;");
    // With a lower level than FULL, a power cut could undo changes that the server has confirmed as saved.
    database.exec("PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON;");
    database.exec("PRAGMA cache_size = -65536; PRAGMA temp_store = MEMORY;");
    inTransaction(database, () => {
      for (const name of tableNames) createTable(database, name, tableOf(name));
      database.exec(CREATE_LOG_AND_FILES);
      runUpgrades(database);
      database.exec(CREATE_LOG_INDEXES);
    });
    return database;
  } catch (error) {
    database.close();
    throw error;
  }
}

const WRITE_VERSION_OFFSET = 18;
const VERSION_WITHOUT_WAL = 1;

/**
 * `closeDatabase()` ends WAL mode, so a database that is still in this mode wasn't closed properly.
 *
 * A `-wal` file beside a cleanly closed database is left over from a killed server, whose database was then replaced by
 * an older copy. SQLite would apply the file to that copy and destroy it.
 */
function isCleanlyClosed(file: string): boolean {
  if (!existsSync(file)) return false;
  const version = Buffer.alloc(1);
  const descriptor = openSync(file, "r");
  readSync(descriptor, version, 0, 1, WRITE_VERSION_OFFSET);
  closeSync(descriptor);
  return version[0] === VERSION_WITHOUT_WAL;
}

/**
 * Contains the state in which the database was closed. The integrity check takes longer each year, so it is skipped if
 * the state is still the same. Disk errors since then show up when the records are read.
 */
const closedStateFile = (file: string) => `${file}-closed`;
const readClosedState = (file: string) =>
  existsSync(closedStateFile(file)) && readFileSync(closedStateFile(file), "utf8");

/**
 * Identifies the state of the database file. The text differs after any change to the file, and also after the file was
 * replaced by a copy with the same timestamps.
 */
function fileState(file: string): string {
  const found = statSync(file, { bigint: true, throwIfNoEntry: false });
  return `${found?.ino} ${found?.size} ${found?.ctimeNs}`;
}

/** Moves all changes from the `-wal` file into the database and closes it. */
export function closeDatabase(database: Database, folder: string): void {
  try {
    // In NORMAL mode, SQLite releases the lock at the next query.
    database.exec("PRAGMA journal_mode = DELETE; PRAGMA locking_mode = NORMAL; SELECT 1 FROM sqlite_master;");
  } catch (error) {
    // Nothing is lost: the next start reads the `-wal` file.
    console.error(
      `The latest changes are still in the file kavlo.db-wal, which the next start needs: ${error}`,
    );
  }
  database.close();
  const file = join(folder, "kavlo.db");
  try {
    if (isCleanlyClosed(file)) writeFileSync(closedStateFile(file), fileState(file), { mode: 0o600 });
  } catch (error) {
    console.error(`The next start takes longer, since it checks kavlo.db: ${error}`);
  }
}

function checkIntegrity(database: Database, folder: string): void {
  const { quick_check: found } = database.prepare("PRAGMA quick_check(1)").get() as { quick_check: string };
  if (found !== "ok") throw new StartupError("damaged", folder, { cause: found });
}

export function inTransaction<T>(database: Database, run: () => T): T {
  database.exec("BEGIN IMMEDIATE");
  try {
    const result = run();
    database.exec("COMMIT");
    return result;
  } catch (error) {
    // After some errors, SQLite has already rolled back.
    if (database.isTransaction) database.exec("ROLLBACK");
    throw error;
  }
}

/** Runs a part of the current transaction that can be undone alone. */
export function inSavepoint<T>(database: Database, run: () => T): T {
  database.exec("SAVEPOINT part");
  try {
    return run();
  } catch (error) {
    if (database.isTransaction) database.exec("ROLLBACK TO part");
    throw error;
  } finally {
    if (database.isTransaction) database.exec("RELEASE part");
  }
}

/** Also adds missing columns and indexes to an existing table, so a newly indexed field needs no upgrade. */
function createTable(database: Database, name: string, table: AnyTable): void {
  database.exec(`CREATE TABLE IF NOT EXISTS "${name}" (
    id TEXT PRIMARY KEY COLLATE NOCASE, firm TEXT NOT NULL, deleted INTEGER NOT NULL DEFAULT 0, data TEXT NOT NULL)`);
  const columns = database.prepare(`PRAGMA table_xinfo("${name}")`).all() as { name: string }[];
  const existingColumns = new Set(columns.map((existing) => `"${existing.name}"`));
  const addComputedColumn = (columnName: string, value: string) => {
    // A table with a single `search` field shares that field's column.
    if (existingColumns.has(columnName)) return;
    existingColumns.add(columnName);
    database.exec(`ALTER TABLE "${name}" ADD COLUMN ${columnName} COLLATE NOCASE
      GENERATED ALWAYS AS (${value}) VIRTUAL`);
  };
  const jsonValue = (field: string) => `json_extract(data, '$.${field}')`;
  const order = getSortOrder(table).field;
  for (const field of new Set([order, ...table.indexes]))
    addComputedColumn(fieldColumnName(field), jsonValue(field));
  // The index includes the search text, so that SQLite reads only matching records: 20 times as fast.
  let orderIndexColumns = `firm, deleted, ${fieldColumnName(order)}, id`;
  if (table.search.length > 0) {
    addComputedColumn(
      searchColumnName(table),
      `concat_ws(char(10), ${table.search.map(jsonValue).join(", ")})`,
    );
    orderIndexColumns += `, ${searchColumnName(table)}`;
  }
  database.exec(
    `CREATE INDEX IF NOT EXISTS "${name} by order${table.search.join("+")}" ON "${name}" (${orderIndexColumns})`,
  );
  for (const field of table.indexes) {
    database.exec(
      `CREATE INDEX IF NOT EXISTS "${name} by ${field}" ON "${name}" (${fieldColumnName(field)}, firm, deleted, ${fieldColumnName(order)}, id)`,
    );
  }
  for (const field of table.lists) {
    const lookupTable = lookupTableName(name, field);
    database.exec(`CREATE TABLE IF NOT EXISTS ${lookupTable} (
      value TEXT NOT NULL COLLATE NOCASE, id TEXT NOT NULL REFERENCES "${name}" (id) ON DELETE CASCADE,
      PRIMARY KEY (value, id)) WITHOUT ROWID`);
    database.exec(`CREATE INDEX IF NOT EXISTS "${name}.${field} by id" ON ${lookupTable} (id)`);
    if (database.prepare(`SELECT 1 FROM ${lookupTable} LIMIT 1`).get()) continue;
    // The lookup table is new or empty: fill it from the existing records.
    database.exec(`INSERT OR IGNORE INTO ${lookupTable} (value, id)
      SELECT ifnull(entry.value, '${EMPTY_LIST}'), "${name}".id
      FROM "${name}" LEFT JOIN json_each(data, '$.${field}') AS entry WHERE deleted = 0`);
  }
}

/** In the audit log, `number` orders entries with the same timestamp. It is also the log's cursor. */
const CREATE_LOG_AND_FILES = `
  CREATE TABLE IF NOT EXISTS audit (
    number INTEGER PRIMARY KEY AUTOINCREMENT, id TEXT NOT NULL, firm TEXT NOT NULL, at TEXT NOT NULL,
    actorId TEXT, action TEXT NOT NULL, entityType TEXT NOT NULL, entityId TEXT, module TEXT, summary TEXT NOT NULL,
    metadata TEXT, aboutTable TEXT, aboutId TEXT);
  CREATE TABLE IF NOT EXISTS files (
    id TEXT PRIMARY KEY, firm TEXT NOT NULL, name TEXT NOT NULL, mimeType TEXT NOT NULL, bytes BLOB NOT NULL);
`;
/** Created after the upgrades, because the audit log of the first version lacks some of these columns. */
const CREATE_LOG_INDEXES = `
  CREATE INDEX IF NOT EXISTS "audit by time" ON audit (firm, at, number);
  CREATE INDEX IF NOT EXISTS "audit by record" ON audit (entityId);
  CREATE INDEX IF NOT EXISTS "audit by record above" ON audit (aboutId) WHERE aboutId IS NOT entityId;
  CREATE INDEX IF NOT EXISTS "audit by module" ON audit (firm, module, at, number);
  CREATE INDEX IF NOT EXISTS "audit by person" ON audit (actorId, at);
`;

const countDoneUpgrades = (database: Database): number =>
  database.prepare("PRAGMA user_version").get().user_version;

function runUpgrades(database: Database): void {
  for (const step of upgrades.slice(countDoneUpgrades(database))) step(database);
  database.exec(`PRAGMA user_version = ${upgrades.length}`);
}
