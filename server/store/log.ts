import { randomUUID } from "node:crypto";
import { ACTIVITY_MODULES, type ActivityModule } from "@/contract/choices/auditLog";
import { startOfDay } from "./clock";
import type { Actor } from "./firm";
import type { Page } from "./pages";
import type { Condition } from "./sight";
import type { Store } from "./store";
import type { TableName } from "./tables";

export interface LogEntry {
  /** The record, a point, what happened: "client.created". */
  action: string;
  entityId: string | null;
  /** A sentence with the record's name, after who did it: "added the client Asha Traders". */
  summary: string;
  /** The record whose sight decides who may read the entry. */
  about?: { table: TableName; id: string };
  metadata?: unknown;
}

interface KeptEntry {
  /** Runs through the whole log. */
  number: number;
  id: string;
  at: string;
  actorId: string | null;
  action: string;
  entityType: string;
  entityId: string | null;
  module: LogModule | null;
  summary: string;
  /** As JSON. */
  metadata: string | null;
}

/** Whose entries somebody may read. One's own are always among them. */
export interface LogSight {
  /** Everybody's in these modules. */
  modules: string[];
  /** The team's alone in these. */
  teamModules: string[];
  team: string[];
}

export interface LogQuery {
  limit: number;
  cursor?: string | null;
  sight?: LogSight;
  actorId?: string;
  module?: string;
  entityType?: string;
  /** With its type, the record's whole history. */
  entityId?: string;
  /** The first and the last day in India. */
  from?: string;
  to?: string;
  /** Stands in the sentence, or in the name of one of `actors`. */
  text?: string;
  actors?: string[];
}

/** Entries whose record belongs to no module are the firm's own business. */
export const NO_MODULE = "";

/** Registers aren't among the parts that one can choose, but the log says of them as well what it is about. */
const MODULES = {
  ...ACTIVITY_MODULES,
  Secretarial: ["secretarialCompany", "secretarialRecord", "secretarialDocument", "secretarialTemplate"],
} as const;
export type LogModule = ActivityModule | "Secretarial";

const moduleOfRecord = new Map<string, LogModule>();
for (const [module, records] of Object.entries(MODULES)) {
  for (const record of records) moduleOfRecord.set(record, module as LogModule);
}

/** Where a record's entries are listed. The catalogue names some records by their plural alone. */
export const moduleOf = (record: string): LogModule | undefined =>
  moduleOfRecord.get(record) ??
  moduleOfRecord.get(`${record}s`) ??
  moduleOfRecord.get(record.replace(/y$/, "ies"));

/** The record that a table's actions speak of: "clientContact" for "clientContacts". */
export const entityOf = (table: TableName): string => table.replace(/ies$/, "y").replace(/s$/, "");

export function writeEntry(
  store: Store,
  firm: string,
  actor: Actor,
  { action, entityId, summary, about, metadata }: LogEntry,
): void {
  const [entityType] = action.split(".", 1);
  const module = moduleOf(entityType) ?? (about && moduleOf(entityOf(about.table)));
  store
    .sql(
      `INSERT INTO audit
       (id, firm, at, actorId, action, entityType, entityId, module, summary, metadata, aboutTable, aboutId)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    )
    .run(
      randomUUID(),
      firm,
      actor.now(),
      actor.id,
      action,
      entityType,
      entityId,
      module ?? null,
      summary,
      metadata === undefined ? null : JSON.stringify(metadata),
      about?.table ?? null,
      about?.id ?? null,
    );
  store.afterCommit(() => store.onEntry());
}

export interface FollowedEntry extends KeptEntry {
  firm: string;
}

/** What every firm's log says after an entry, in the order in which it happened. */
export const entriesAfter = (store: Store, number: number, limit: number): FollowedEntry[] =>
  store
    .sql("SELECT * FROM audit WHERE number > ? ORDER BY number LIMIT ?")
    .all(number, limit) as unknown as FollowedEntry[];

export const lastNumber = (store: Store): number =>
  (store.sql("SELECT ifnull(max(number), 0) AS last FROM audit").get() as { last: number }).last;

/** The log alone knows it. */
export function readCreator(store: Store, firm: string, table: TableName, id: string): string | null {
  const entity = entityOf(table);
  const entry = store
    .sql("SELECT actorId FROM audit WHERE +firm = ? AND entityType = ? AND entityId = ? AND action = ?")
    .get(firm, entity, id, `${entity}.created`) as { actorId: string | null } | undefined;
  return entry?.actorId ?? null;
}

const listed = (place: string) => `${place} IN (SELECT value FROM json_each(?))`;

/** Once days are asked for as well, SQLite would rather go through all that was done in them. */
function indexFor({ actorId, module }: LogQuery): string {
  if (actorId) return `INDEXED BY "audit by person"`;
  return module === undefined ? "" : `INDEXED BY "audit by module"`;
}

/** The newest entries first. Those about a record of a table in `seen` need its condition, or to be the reader's own. */
export function readEntries(
  store: Store,
  firm: string,
  readerId: string | null,
  query: LogQuery,
  seen: ReadonlyMap<TableName, Condition>,
): Page<KeptEntry> {
  const { entityType, entityId } = query;
  const isHistory = entityType && entityId;
  // With the plus a record's few entries are looked up. Without it SQLite goes through the whole log, in its order.
  const conditions = [isHistory ? "+firm = ?" : "firm = ?"];
  const values: (string | number | null)[] = [firm];
  const where = (condition: string, ...given: (string | number | null | undefined)[]) => {
    if (given.includes(undefined)) return;
    conditions.push(condition);
    values.push(...(given as (string | null)[]));
  };
  const { limit, cursor, sight, text, actors = [], from, to } = query;
  if (isHistory) {
    // With what lies under it: a task's checklist, expenses and files. What belongs to another module takes other rights.
    const id = entityId.toLowerCase();
    const module = moduleOf(entityType) ?? NO_MODULE;
    where(
      `number IN (SELECT number FROM audit WHERE entityId = ? AND (entityType = ? OR aboutId = entityId AND module = ?)
        UNION ALL SELECT number FROM audit WHERE aboutId = ? AND aboutId IS NOT entityId AND module = ?)`,
      ...[id, entityType, module],
      ...[id, module],
    );
  } else {
    where("entityType = ?", entityType);
    where("entityId = ?", entityId?.toLowerCase());
  }
  where("actorId = ?", query.actorId?.toLowerCase());
  where("module = ?", query.module);
  where("at >= ?", from && startOfDay(from));
  where("at < ?", to && startOfDay(to, 1));
  if (cursor) where("(at, number) < (SELECT at, number FROM audit WHERE number = ?)", Number(cursor) || 0);
  if (text) where(`(instr(lower(summary), lower(?)) OR ${listed("actorId")})`, text, JSON.stringify(actors));
  if (sight) {
    const { modules, teamModules, team } = sight;
    where(
      `(actorId IS ? OR ${listed("ifnull(module, '')")} OR (${listed("module")} AND ${listed("actorId")}))`,
      readerId,
      ...[modules, teamModules, team].map((list) => JSON.stringify(list)),
    );
  }
  for (const [table, { sql, values: given }] of seen) {
    where(
      `(aboutTable IS NOT '${table}' OR actorId IS ? OR aboutId IN (SELECT "${table}".id FROM "${table}" WHERE ${sql}))`,
      readerId,
      ...given,
    );
  }
  const found = store
    .sql(`SELECT * FROM audit ${isHistory ? "" : indexFor(query)} WHERE ${conditions.join(" AND ")}
       ORDER BY at DESC, number DESC LIMIT ?`)
    .all(...values, limit + 1) as unknown as KeptEntry[];
  const items = found.slice(0, limit);
  const hasMore = found.length > limit;
  return { items, hasMore, cursor: hasMore ? String(items.at(-1)?.number) : null };
}
