import { rmSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import type * as sqlite from "@photostructure/sqlite";
import { app } from "electron";

export type SyncDb = InstanceType<typeof sqlite.DatabaseSync>;

const load = createRequire(__filename);

const TABLES = `
  CREATE TABLE IF NOT EXISTS probe_items (
    id TEXT PRIMARY KEY, label TEXT NOT NULL, server_version INTEGER, updated_at TEXT NOT NULL, deleted_at TEXT);
  CREATE TABLE IF NOT EXISTS outbox (
    change_id TEXT PRIMARY KEY, entity_type TEXT NOT NULL, entity_id TEXT NOT NULL, op TEXT NOT NULL,
    base_version INTEGER, data TEXT, created_at TEXT NOT NULL, status TEXT NOT NULL DEFAULT 'pending');
  CREATE TABLE IF NOT EXISTS sync_config (key TEXT PRIMARY KEY, value TEXT NOT NULL);
`;

function open(file: string): SyncDb {
  // Loaded here and not with this file: where its native code doesn't run, all but the store still does.
  const { DatabaseSync }: typeof sqlite = load("@photostructure/sqlite");
  const db = new DatabaseSync(file);
  try {
    db.exec(TABLES);
    return db;
  } catch (error) {
    db.close();
    throw error;
  }
}

const storeFile = () => join(app.getPath("userData"), "sync.db");

/** Opens the local store, whatever is wrong with its file. It fails only where SQLite itself can't be loaded. */
export function openSyncDb(): SyncDb {
  try {
    return open(storeFile());
  } catch (error) {
    console.error("The local store could not be opened.", error);
    // A full disk or a missing right may pass, so only what can never be read again is given up.
    return /malformed|not a database/.test(String(error)) ? openNewSyncDb() : open(":memory:");
  }
}

/** Gives up what was stored, for a store that can't be read or emptied any more. */
export function openNewSyncDb(): SyncDb {
  try {
    rmSync(storeFile(), { force: true });
    return open(storeFile());
  } catch (error) {
    console.error("The local store could not be made anew.", error);
    return open(":memory:");
  }
}

/** All of it happens, or nothing. */
export function together<T>(db: SyncDb, run: () => T): T {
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
