import { rmSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import type * as sqlite from "@photostructure/sqlite";
import { app } from "electron";

export type SyncDb = InstanceType<typeof sqlite.DatabaseSync>;

const requireModule = createRequire(__filename);

const TABLES = `
  CREATE TABLE IF NOT EXISTS probe_items (
    id TEXT PRIMARY KEY, label TEXT NOT NULL, server_version INTEGER, updated_at TEXT NOT NULL, deleted_at TEXT);
  CREATE TABLE IF NOT EXISTS outbox (
    change_id TEXT PRIMARY KEY, entity_type TEXT NOT NULL, entity_id TEXT NOT NULL, op TEXT NOT NULL,
    base_version INTEGER, data TEXT, created_at TEXT NOT NULL, status TEXT NOT NULL DEFAULT 'pending');
  CREATE TABLE IF NOT EXISTS sync_config (key TEXT PRIMARY KEY, value TEXT NOT NULL);
`;

function openDatabase(file: string): SyncDb {
  // Loaded only here: where the native code can't run, an import would keep the whole app from starting.
  const { DatabaseSync }: typeof sqlite = requireModule("@photostructure/sqlite");
  const db = new DatabaseSync(file);
  try {
    db.exec(TABLES);
    return db;
  } catch (error) {
    db.close();
    throw error;
  }
}

const getDatabasePath = () => join(app.getPath("userData"), "sync.db");

/** Opens the local store, in memory if its file can't be used. Throws only if SQLite itself can't be loaded. */
export function openSyncDb(): SyncDb {
  try {
    return openDatabase(getDatabasePath());
  } catch (error) {
    console.error("The local store could not be opened.", error);
    // Only a damaged file is replaced. Other problems, such as a full disk, may be temporary.
    return /malformed|not a database/.test(String(error)) ? recreateSyncDb() : openDatabase(":memory:");
  }
}

/** Replaces a store that can't be read or emptied any more. */
export function recreateSyncDb(): SyncDb {
  try {
    rmSync(getDatabasePath(), { force: true });
    return openDatabase(getDatabasePath());
  } catch (error) {
    console.error("The local store could not be created again.", error);
    return openDatabase(":memory:");
  }
}

export function runInTransaction<T>(db: SyncDb, run: () => T): T {
  db.exec("BEGIN IMMEDIATE");
  try {
    const result = run();
    db.exec("COMMIT");
    return result;
  } catch (error) {
    db.exec("ROLLBACK");
    throw error;
  }
}

type ConfigKey = "cursor" | "lastSyncedAt";

export function getConfig(db: SyncDb, key: ConfigKey): string | null {
  const row = db.prepare("SELECT value FROM sync_config WHERE key = ?").get(key);
  return (row as { value: string } | undefined)?.value ?? null;
}

export function setConfig(db: SyncDb, key: ConfigKey, value: string): void {
  db.prepare("INSERT OR REPLACE INTO sync_config (key, value) VALUES (?, ?)").run(key, value);
}
