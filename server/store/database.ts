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
import { CannotStart } from "./cannotStart";
import { tableNames, tableOf } from "./tables";
import type { AnyTable } from "./tables/table";
import { upgrades } from "./upgrades";

export type Database = InstanceType<typeof DatabaseSync>;

/** The column that holds a field of the record's JSON. It is computed, never stored. */
export const column = (field: string) => `"$${field}"`;
/** The column that holds all that a record is searched by, a line for each field. */
export const searchColumn = ({ search }: AnyTable) => column(search.join("+"));
/** The side table that finds records by one entry of a list. */
export const listTable = (table: string, field: string) => `"${table}.${field}"`;
/** Stands there for a list without entries: to find those, nobody has to look through all records. */
export const NO_ENTRY = "";
export const orderOf = ({ order }: AnyTable) =>
  order.startsWith("-") ? { field: order.slice(1), way: "DESC" } : { field: order, way: "ASC" };

/** A server that is about to end lets go of the file by then. */
const FREE_WITHIN_MS = 2000;

/** Opens the server's one file for itself alone, and brings it to the form that this version expects. */
export function openDatabase(folder: string): Database {
  const file = join(folder, "kavlo.db");
  // The log first: while another server starts, its file stops reading as closed before it has one.
  if (existsSync(`${file}-wal`) && isClosed(file)) rmSync(`${file}-wal`);
  // Opening changes the file.
  const isAsItWasClosed = readNote(file) === stateOf(file);
  const database = new DatabaseSync(file, { timeout: FREE_WITHIN_MS });
  try {
    // Nobody else comes in meanwhile, and a file that isn't well gets no log.
    database.exec("PRAGMA locking_mode = EXCLUSIVE; BEGIN EXCLUSIVE;");
    if (!isAsItWasClosed) checkWhole(database, folder);
    if (upgradesDone(database) > upgrades.length) throw new CannotStart("newer", folder);
    database.exec("COMMIT; PRAGMA journal_mode = WAL;");
    // With less than FULL, a power cut takes back what was answered as saved.
    database.exec("PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON;");
    database.exec("PRAGMA cache_size = -65536; PRAGMA temp_store = MEMORY;");
    inTransaction(database, () => {
      for (const name of tableNames) createTable(database, name, tableOf(name));
      database.exec(AUDIT_AND_FILES);
      upgrade(database);
      database.exec(AUDIT_INDEXES);
    });
    return database;
  } catch (error) {
    database.close();
    throw error;
  }
}

const STATE_AT = 18;
const CLOSED = 1;

/**
 * Whether the file was closed, and has no log of its own. The one beside it is that of a server that was killed, in whose
 * file's place somebody has put an older copy: SQLite would replay it onto that, and destroy it.
 */
function isClosed(file: string): boolean {
  if (!existsSync(file)) return false;
  const state = Buffer.alloc(1);
  const opened = openSync(file, "r");
  readSync(opened, state, 0, 1, STATE_AT);
  closeSync(opened);
  return state[0] === CLOSED;
}

/**
 * To look through the whole file takes longer with each year. So a note beside it says in what state it was closed, and only
 * one in another state is checked. What decays on the disk shows when it is read.
 */
const noteBeside = (file: string) => `${file}-closed`;
const readNote = (file: string) => existsSync(noteBeside(file)) && readFileSync(noteBeside(file), "utf8");

/** Any change makes it another, and so does putting back a copy, also with the old times. */
function stateOf(file: string): string {
  const found = statSync(file, { bigint: true, throwIfNoEntry: false });
  return `${found?.ino} ${found?.size} ${found?.ctimeNs}`;
}

/** Closes the file as one that is whole without a log. */
export function closeDatabase(database: Database, folder: string): void {
  try {
    // The lock ends with the first look at the file after it isn't wanted any more.
    database.exec("PRAGMA journal_mode = DELETE; PRAGMA locking_mode = NORMAL; SELECT 1 FROM sqlite_master;");
  } catch (error) {
    // Nothing is lost: the next start reads the log.
    console.error(`What was saved last stays in the log beside kavlo.db: ${error}`);
  }
  database.close();
  const file = join(folder, "kavlo.db");
  try {
    if (isClosed(file)) writeFileSync(noteBeside(file), stateOf(file), { mode: 0o600 });
  } catch (error) {
    console.error(`The next start takes longer, since it checks kavlo.db: ${error}`);
  }
}

function checkWhole(database: Database, folder: string): void {
  const { quick_check: found } = database.prepare("PRAGMA quick_check(1)").get() as { quick_check: string };
  if (found !== "ok") throw new CannotStart("damaged", folder, { cause: found });
}

export function inTransaction<T>(database: Database, run: () => T): T {
  database.exec("BEGIN IMMEDIATE");
  try {
    const result = run();
    database.exec("COMMIT");
    return result;
  } catch (error) {
    // After some failures SQLite has undone it by itself.
    if (database.isTransaction) database.exec("ROLLBACK");
    throw error;
  }
}

/** A part of the running transaction that can be undone alone. */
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

/** A new field to search by needs no upgrade: its column and index are added to what is there. */
function createTable(database: Database, name: string, table: AnyTable): void {
  database.exec(`CREATE TABLE IF NOT EXISTS "${name}" (
    id TEXT PRIMARY KEY COLLATE NOCASE, firm TEXT NOT NULL, deleted INTEGER NOT NULL DEFAULT 0, data TEXT NOT NULL)`);
  const columns = database.prepare(`PRAGMA table_xinfo("${name}")`).all() as { name: string }[];
  const there = new Set(columns.map((existing) => `"${existing.name}"`));
  const compute = (computed: string, value: string) => {
    // What is searched by one field alone shares that field's column.
    if (there.has(computed)) return;
    there.add(computed);
    database.exec(`ALTER TABLE "${name}" ADD COLUMN ${computed} COLLATE NOCASE
      GENERATED ALWAYS AS (${value}) VIRTUAL`);
  };
  const inRecord = (field: string) => `json_extract(data, '$.${field}')`;
  const order = orderOf(table).field;
  for (const field of new Set([order, ...table.find])) compute(column(field), inRecord(field));
  // With the searched text in it, this index alone finds a page's records: that is 20 times as fast.
  let ordered = `firm, deleted, ${column(order)}, id`;
  if (table.search.length > 0) {
    compute(searchColumn(table), `concat_ws(char(10), ${table.search.map(inRecord).join(", ")})`);
    ordered += `, ${searchColumn(table)}`;
  }
  database.exec(
    `CREATE INDEX IF NOT EXISTS "${name} by order${table.search.join("+")}" ON "${name}" (${ordered})`,
  );
  for (const field of table.find) {
    database.exec(
      `CREATE INDEX IF NOT EXISTS "${name} by ${field}" ON "${name}" (${column(field)}, firm, deleted, ${column(order)}, id)`,
    );
  }
  for (const field of table.lists) {
    const side = listTable(name, field);
    database.exec(`CREATE TABLE IF NOT EXISTS ${side} (
      value TEXT NOT NULL COLLATE NOCASE, id TEXT NOT NULL REFERENCES "${name}" (id) ON DELETE CASCADE,
      PRIMARY KEY (value, id)) WITHOUT ROWID`);
    database.exec(`CREATE INDEX IF NOT EXISTS "${name}.${field} by id" ON ${side} (id)`);
    if (database.prepare(`SELECT 1 FROM ${side} LIMIT 1`).get()) continue;
    // A list that records held before anybody looked for its entries.
    database.exec(`INSERT OR IGNORE INTO ${side} (value, id)
      SELECT ifnull(entry.value, '${NO_ENTRY}'), "${name}".id
      FROM "${name}" LEFT JOIN json_each(data, '$.${field}') AS entry WHERE deleted = 0`);
  }
}

/** The log is read by time. Its running number tells entries of one instant apart, and is its cursor. */
const AUDIT_AND_FILES = `
  CREATE TABLE IF NOT EXISTS audit (
    number INTEGER PRIMARY KEY AUTOINCREMENT, id TEXT NOT NULL, firm TEXT NOT NULL, at TEXT NOT NULL,
    actorId TEXT, action TEXT NOT NULL, entityType TEXT NOT NULL, entityId TEXT, module TEXT, summary TEXT NOT NULL,
    metadata TEXT, aboutTable TEXT, aboutId TEXT);
  CREATE TABLE IF NOT EXISTS files (
    id TEXT PRIMARY KEY, firm TEXT NOT NULL, name TEXT NOT NULL, mimeType TEXT NOT NULL, bytes BLOB NOT NULL);
`;
/** After the upgrades: the first log had not all of these columns. */
const AUDIT_INDEXES = `
  CREATE INDEX IF NOT EXISTS "audit by time" ON audit (firm, at, number);
  CREATE INDEX IF NOT EXISTS "audit by record" ON audit (entityId);
  CREATE INDEX IF NOT EXISTS "audit by record above" ON audit (aboutId) WHERE aboutId IS NOT entityId;
  CREATE INDEX IF NOT EXISTS "audit by module" ON audit (firm, module, at, number);
  CREATE INDEX IF NOT EXISTS "audit by person" ON audit (actorId, at);
`;

const upgradesDone = (database: Database): number =>
  database.prepare("PRAGMA user_version").get().user_version;

function upgrade(database: Database): void {
  for (const step of upgrades.slice(upgradesDone(database))) step(database);
  database.exec(`PRAGMA user_version = ${upgrades.length}`);
}
