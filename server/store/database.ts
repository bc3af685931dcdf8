import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { DatabaseSync } from "@photostructure/sqlite";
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

/** Opens the server's one file, and brings it to the form that this version expects. */
export function openDatabase(folder: string): Database {
  mkdirSync(folder, { recursive: true });
  const database = new DatabaseSync(join(folder, "kavlo.db"));
  database.exec("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA foreign_keys = ON;");
  database.exec("PRAGMA cache_size = -65536; PRAGMA temp_store = MEMORY;");
  inTransaction(database, () => {
    for (const name of tableNames) createTable(database, name, tableOf(name));
    database.exec(AUDIT_AND_FILES);
    upgrade(database);
  });
  return database;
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
  }
}

/** The log is read by time. Its running number tells entries of one instant apart, and is its cursor. */
const AUDIT_AND_FILES = `
  CREATE TABLE IF NOT EXISTS audit (
    number INTEGER PRIMARY KEY AUTOINCREMENT, id TEXT NOT NULL, firm TEXT NOT NULL, at TEXT NOT NULL,
    actorId TEXT, action TEXT NOT NULL, entityType TEXT NOT NULL, entityId TEXT, module TEXT, summary TEXT NOT NULL,
    metadata TEXT, aboutTable TEXT, aboutId TEXT);
  CREATE INDEX IF NOT EXISTS "audit by time" ON audit (firm, at, number);
  CREATE INDEX IF NOT EXISTS "audit by entity" ON audit (firm, entityType, entityId, at, number);
  CREATE TABLE IF NOT EXISTS files (
    id TEXT PRIMARY KEY, firm TEXT NOT NULL, name TEXT NOT NULL, mimeType TEXT NOT NULL, bytes BLOB NOT NULL);
`;

function upgrade(database: Database): void {
  const { user_version: done } = database.prepare("PRAGMA user_version").get() as { user_version: number };
  for (const step of upgrades.slice(done)) step(database);
  database.exec(`PRAGMA user_version = ${upgrades.length}`);
}
