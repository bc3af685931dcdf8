import { v7 as newId } from "uuid";
import type { ProbeItem, SyncActivity, SyncStatus } from "@/bridge/channels";
import type { Output } from "@/contract/registry";
import type { PulledChange, PushChange, PushChangeResult } from "@/contract/sync";
import type { HttpClient } from "@/main/httpClient";
import { getConfig, openNewSyncDb, type SyncDb, setConfig, together } from "./syncDb";

/** The form of the data that this version sends and understands. */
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
  /** Hears of each cycle that exchanged something. */
  onActivity: (activity: SyncActivity) => void;
}

const now = () => new Date().toISOString();

/** Keeps items here, also without a network, and exchanges what changed with the server. */
export class SyncEngine {
  #db: SyncDb;
  /** How often the store was emptied for the next user. */
  #wipes = 0;
  #lastCycle: Promise<void> = Promise.resolve();
  /** Waits for the one that is running. */
  #nextCycle: Promise<void> | undefined;

  constructor(private readonly options: SyncEngineOptions) {
    this.#db = options.db;
  }

  /** Leaves nothing of this user to the next one. What the server still answers him is dropped. */
  clearLocalCache(): void {
    this.#wipes++;
    try {
      this.#empty();
    } catch (error) {
      // Nobody is kept from signing in or out by a full disk or a damaged file.
      console.error("The local store could not be emptied.", error);
      this.#db.close();
      this.#db = openNewSyncDb();
    }
  }

  listProbeItems(): ProbeItem[] {
    return this.#db
      .prepare(`SELECT ${PROBE_COLUMNS} FROM probe_items WHERE deleted_at IS NULL ORDER BY updated_at DESC`)
      .all() as ProbeItem[];
  }

  createProbeItem(label: string): ProbeItem {
    const item = { id: newId(), label, serverVersion: null, updatedAt: now(), deletedAt: null };
    together(this.#db, () => {
      this.#run(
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
    const renamed = { ...item, label, updatedAt: now() };
    together(this.#db, () => {
      this.#run(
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
    together(this.#db, () => {
      this.#run("UPDATE probe_items SET deleted_at = ? WHERE id = ?", now(), id);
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

  /** One cycle at a time. Whoever asks during one waits for it, and then for one that began after he asked. */
  runCycle(): Promise<void> {
    if (!this.#nextCycle) {
      this.#nextCycle = this.#lastCycle
        // Whoever asked for that one has heard of its failure.
        .catch(() => {})
        .then(() => {
          this.#nextCycle = undefined;
          return this.#exchange();
        });
      this.#lastCycle = this.#nextCycle;
    }
    return this.#nextCycle;
  }

  async #exchange(): Promise<void> {
    const wipes = this.#wipes;
    const isWiped = () => wipes !== this.#wipes;
    const pushed = await this.#drain(isWiped);
    const pulled = isWiped() ? 0 : await this.#pull(isWiped);
    if (!isWiped() && pushed + pulled > 0) this.options.onActivity({ pushed, pulled });
  }

  /** Pushes the oldest changes and answers how many of them are settled. */
  async #drain(isWiped: () => boolean): Promise<number> {
    const db = this.#db;
    const waiting = db
      .prepare(
        `SELECT change_id AS changeId, entity_type AS entityType, entity_id AS entityId, op,
           base_version AS baseVersion, data
         FROM outbox WHERE status = 'pending' ORDER BY created_at, change_id LIMIT ${OUTBOX_BATCH_SIZE}`,
      )
      .all() as (Omit<PushChange, "data"> & { data: string | null })[];
    if (waiting.length === 0) return 0;
    const changes = waiting.map((change) => ({ ...change, data: change.data && JSON.parse(change.data) }));
    const answer = await this.#ask<"sync.push">("/v1/sync/push", { changes, idempotencyKey: newId() });
    if (!answer || isWiped()) return 0;
    const verdicts = new Map(answer.results.map((result) => [result.changeId, result]));
    return together(
      db,
      () => waiting.filter(({ changeId, entityId }) => this.#settle(entityId, verdicts.get(changeId))).length,
    );
  }

  #settle(itemId: string, verdict: PushChangeResult | undefined): boolean {
    // It goes out again with the next cycle.
    if (!verdict) return false;
    const { changeId, status, version, serverEntity } = verdict;
    if (status === "applied") {
      if (version !== undefined)
        this.#run("UPDATE probe_items SET server_version = ? WHERE id = ?", version, itemId);
    } else if (status === "conflict") {
      if (serverEntity?.version === undefined)
        this.#run("UPDATE probe_items SET deleted_at = ? WHERE id = ?", now(), itemId);
      else
        this.#run(
          "UPDATE probe_items SET label = ?, server_version = ?, deleted_at = NULL WHERE id = ?",
          labelOf(serverEntity),
          Number(serverEntity.version),
          itemId,
        );
    } else {
      this.#run("UPDATE outbox SET status = 'rejected' WHERE change_id = ?", changeId);
      return false;
    }
    this.#run("DELETE FROM outbox WHERE change_id = ?", changeId);
    return true;
  }

  /** Takes over what changed on the server since the last time, page after page, and answers how much that was. */
  async #pull(isWiped: () => boolean): Promise<number> {
    const db = this.#db;
    let pulled = 0;
    for (let page = 0; page < MAX_PULL_PAGES; page++) {
      const cursor = getConfig(db, "cursor");
      const answer = await this.#ask<"sync.pull">("/v1/sync/pull", { cursor, limit: PULL_PAGE_SIZE });
      if (!answer || isWiped()) return pulled;
      if (answer.resnapshotRequired) {
        this.#empty();
        return pulled;
      }
      const changes = answer.changes.filter(({ entityType }) => entityType === PROBE_ITEM);
      together(db, () => {
        for (const change of changes) this.#apply(change);
        setConfig(db, "cursor", answer.cursor);
      });
      pulled += changes.length;
      if (!answer.hasMore) break;
    }
    setConfig(db, "lastSyncedAt", now());
    return pulled;
  }

  #apply({ entityId, op, version, data, occurredAt }: PulledChange): void {
    if (op === "delete") {
      this.#run("UPDATE probe_items SET deleted_at = ? WHERE id = ?", occurredAt, entityId);
      return;
    }
    this.#run(
      "INSERT OR REPLACE INTO probe_items (id, label, server_version, updated_at) VALUES (?, ?, ?, ?)",
      entityId,
      labelOf(data),
      version,
      occurredAt,
    );
  }

  /** Null when the server can't be reached or refuses: the next cycle tries again. */
  async #ask<Id extends "sync.push" | "sync.pull">(path: string, input: object): Promise<Output<Id> | null> {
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
    this.#run(
      `INSERT INTO outbox (change_id, entity_type, entity_id, op, base_version, data, created_at)
       VALUES (?, ?, ?, ?, ?, ?, ?)`,
      newId(),
      PROBE_ITEM,
      id,
      op,
      serverVersion,
      data && JSON.stringify(data),
      now(),
    );
  }

  #empty(): void {
    const db = this.#db;
    together(db, () => {
      db.exec("DELETE FROM probe_items; DELETE FROM outbox;");
      setConfig(db, "cursor", "");
    });
  }

  #run(sql: string, ...values: (string | number | null)[]): void {
    this.#db.prepare(sql).run(...values);
  }
}

const labelOf = (fields: PulledChange["data"]): string =>
  typeof fields?.label === "string" ? fields.label : "";
