import { v7 as newId } from "uuid";
import type { ProbeItem, SyncActivity, SyncStatus } from "@/bridge/channels";
import type { Output } from "@/contract/registry";
import type { PulledChange, PushChange, PushChangeResult } from "@/contract/sync";
import type { HttpClient } from "@/main/httpClient";
import { getConfig, recreateSyncDb, runInTransaction, type SyncDb, setConfig } from "./syncDb";

const SCHEMA_VERSION = 1;
const PROBE_ITEM = "probe_item";
const OUTBOX_BATCH_SIZE = 500;
const PULL_PAGE_SIZE = 200;
const MAX_PULL_PAGES = 1000;

const PROBE_COLUMNS =
  "id, label, server_version AS serverVersion, updated_at AS updatedAt, deleted_at AS deletedAt";

interface SyncEngineOptions {
  db: SyncDb;
  http: Pick<HttpClient, "post">;
  getDeviceId: () => string;
  /** Called after each cycle that has sent or received changes. */
  onActivity: (activity: SyncActivity) => void;
}

const currentTimestamp = () => new Date().toISOString();

/**
 * Stores probe items on this computer, even offline, and syncs them with the server. These are test records, with which
 * users can check the sync in the settings.
 */
export class SyncEngine {
  #db: SyncDb;
  /** Counts the calls of `clearLocalCache`, so that a running cycle notices that its user has signed out. */
  #clearCount = 0;
  #lastCycle: Promise<void> = Promise.resolve();
  #nextCycle: Promise<void> | undefined;

  constructor(private readonly options: SyncEngineOptions) {
    this.#db = options.db;
  }

  /** Deletes the data of a user who signs out. Answers to running requests are ignored. */
  clearLocalCache(): void {
    this.#clearCount++;
    try {
      this.#deleteAllRows();
    } catch (error) {
      // A full disk or a damaged file must not keep users from signing in or out.
      console.error("The local store could not be emptied.", error);
      this.#db.close();
      this.#db = recreateSyncDb();
    }
  }

  listProbeItems(): ProbeItem[] {
    return this.#db
      .prepare(`SELECT ${PROBE_COLUMNS} FROM probe_items WHERE deleted_at IS NULL ORDER BY updated_at DESC`)
      .all() as ProbeItem[];
  }

  createProbeItem(label: string): ProbeItem {
    const item = { id: newId(), label, serverVersion: null, updatedAt: currentTimestamp(), deletedAt: null };
    runInTransaction(this.#db, () => {
      this.#runSql(
        "INSERT INTO probe_items (id, label, updated_at) VALUES (?, ?, ?)",
        item.id,
        label,
        item.updatedAt,
      );
      this.#enqueue(item, "upsert", { label });
    });
    return item;
  }

  updateProbeItem(id: string, label: string): ProbeItem {
    const item = this.#findProbeItem(id);
    if (!item) throw new Error("Probe item not found.");
    const renamed = { ...item, label, updatedAt: currentTimestamp() };
    runInTransaction(this.#db, () => {
      this.#runSql(
        "UPDATE probe_items SET label = ?, updated_at = ? WHERE id = ?",
        label,
        renamed.updatedAt,
        id,
      );
      this.#enqueue(item, "upsert", { label });
    });
    return renamed;
  }

  deleteProbeItem(id: string): void {
    const item = this.#findProbeItem(id);
    if (!item) return;
    runInTransaction(this.#db, () => {
      this.#runSql("UPDATE probe_items SET deleted_at = ? WHERE id = ?", currentTimestamp(), id);
      this.#enqueue(item, "delete", null);
    });
  }

  status(): SyncStatus {
    const db = this.#db;
    const { pendingCount } = db
      .prepare("SELECT COUNT(*) AS pendingCount FROM outbox WHERE status = 'pending'")
      .get() as Pick<SyncStatus, "pendingCount">;
    return { pendingCount, cursor: getConfig(db, "cursor"), lastSyncedAt: getConfig(db, "lastSyncedAt") };
  }

  /** Calls during a running cycle share the next one, because the running one may miss their changes. */
  runCycle(): Promise<void> {
    if (!this.#nextCycle) {
      this.#nextCycle = this.#lastCycle
        // The callers of the last cycle have already got its error.
        .catch(() => {})
        .then(() => {
          this.#nextCycle = undefined;
          return this.#pushAndPull();
        });
      this.#lastCycle = this.#nextCycle;
    }
    return this.#nextCycle;
  }

  async #pushAndPull(): Promise<void> {
    const clearCount = this.#clearCount;
    const isCleared = () => clearCount !== this.#clearCount;
    const pushed = await this.#drain(isCleared);
    const pulled = isCleared() ? 0 : await this.#pull(isCleared);
    if (!isCleared() && pushed + pulled > 0) this.options.onActivity({ pushed, pulled });
  }

  /** Sends the oldest changes in the outbox. Returns how many could be removed from it. */
  async #drain(isCleared: () => boolean): Promise<number> {
    const db = this.#db;
    const pendingChanges = db
      .prepare(
        `SELECT change_id AS changeId, entity_type AS entityType, entity_id AS entityId, op,
           base_version AS baseVersion, data
         FROM outbox WHERE status = 'pending' ORDER BY created_at, change_id LIMIT ${OUTBOX_BATCH_SIZE}`,
      )
      .all() as (Omit<PushChange, "data"> & { data: string | null })[];
    if (pendingChanges.length === 0) return 0;
    const changes = pendingChanges.map((change) => ({
      ...change,
      data: change.data && JSON.parse(change.data),
    }));
    const answer = await this.#postSyncRequest<"sync.push">("/v1/sync/push", {
      changes,
      idempotencyKey: newId(),
    });
    if (!answer || isCleared()) return 0;
    const resultsByChange = new Map(answer.results.map((result) => [result.changeId, result]));
    return runInTransaction(
      db,
      () =>
        pendingChanges.filter(({ changeId, entityId }) =>
          this.#applyPushResult(entityId, resultsByChange.get(changeId)),
        ).length,
    );
  }

  #applyPushResult(itemId: string, result: PushChangeResult | undefined): boolean {
    // The change stays pending, and the next cycle sends it again.
    if (!result) return false;
    const { changeId, status, version, serverEntity } = result;
    if (status === "applied") {
      if (version !== undefined)
        this.#runSql("UPDATE probe_items SET server_version = ? WHERE id = ?", version, itemId);
    } else if (status === "conflict") {
      if (serverEntity?.version === undefined)
        this.#runSql("UPDATE probe_items SET deleted_at = ? WHERE id = ?", currentTimestamp(), itemId);
      else
        this.#runSql(
          "UPDATE probe_items SET label = ?, server_version = ?, deleted_at = NULL WHERE id = ?",
          readProbeLabel(serverEntity),
          Number(serverEntity.version),
          itemId,
        );
    } else {
      this.#runSql("UPDATE outbox SET status = 'rejected' WHERE change_id = ?", changeId);
      return false;
    }
    this.#runSql("DELETE FROM outbox WHERE change_id = ?", changeId);
    return true;
  }

  /** Fetches the changes since the last pull and returns their number. */
  async #pull(isCleared: () => boolean): Promise<number> {
    const db = this.#db;
    let pulled = 0;
    for (let page = 0; page < MAX_PULL_PAGES; page++) {
      const cursor = getConfig(db, "cursor");
      const answer = await this.#postSyncRequest<"sync.pull">("/v1/sync/pull", {
        cursor,
        limit: PULL_PAGE_SIZE,
      });
      if (!answer || isCleared()) return pulled;
      if (answer.resnapshotRequired) {
        this.#deleteAllRows();
        return pulled;
      }
      const changes = answer.changes.filter(({ entityType }) => entityType === PROBE_ITEM);
      runInTransaction(db, () => {
        for (const change of changes) this.#applyPulledChange(change);
        setConfig(db, "cursor", answer.cursor);
      });
      pulled += changes.length;
      if (!answer.hasMore) break;
    }
    setConfig(db, "lastSyncedAt", currentTimestamp());
    return pulled;
  }

  #applyPulledChange({ entityId, op, version, data, occurredAt }: PulledChange): void {
    if (op === "delete") {
      this.#runSql("UPDATE probe_items SET deleted_at = ? WHERE id = ?", occurredAt, entityId);
      return;
    }
    this.#runSql(
      "INSERT OR REPLACE INTO probe_items (id, label, server_version, updated_at) VALUES (?, ?, ?, ?)",
      entityId,
      readProbeLabel(data),
      version,
      occurredAt,
    );
  }

  /** Returns null if the request fails. The next cycle tries again. */
  async #postSyncRequest<Id extends "sync.push" | "sync.pull">(
    path: string,
    input: object,
  ): Promise<Output<Id> | null> {
    const { http, getDeviceId } = this.options;
    const body = { deviceId: getDeviceId(), schemaVersion: SCHEMA_VERSION, ...input };
    return http.post<Output<Id>>(path, body, { auth: true }).catch(() => null);
  }

  #findProbeItem(id: string): ProbeItem | undefined {
    return this.#db
      .prepare(`SELECT ${PROBE_COLUMNS} FROM probe_items WHERE id = ? AND deleted_at IS NULL`)
      .get(id) as ProbeItem | undefined;
  }

  #enqueue({ id, serverVersion }: ProbeItem, op: PushChange["op"], data: object | null): void {
    this.#runSql(
      `INSERT INTO outbox (change_id, entity_type, entity_id, op, base_version, data, created_at)
       VALUES (?, ?, ?, ?, ?, ?, ?)`,
      newId(),
      PROBE_ITEM,
      id,
      op,
      serverVersion,
      data && JSON.stringify(data),
      currentTimestamp(),
    );
  }

  #deleteAllRows(): void {
    const db = this.#db;
    runInTransaction(db, () => {
      db.exec("DELETE FROM probe_items; DELETE FROM outbox;");
      setConfig(db, "cursor", "");
    });
  }

  #runSql(sql: string, ...values: (string | number | null)[]): void {
    this.#db.prepare(sql).run(...values);
  }
}

const readProbeLabel = (fields: PulledChange["data"]): string =>
  typeof fields?.label === "string" ? fields.label : "";
