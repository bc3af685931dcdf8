import { randomUUID } from "node:crypto";
import { setImmediate } from "node:timers/promises";
import { ACTIVITY_MODULES } from "@/contract/choices/auditLog";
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
export const LOG_MODULES = {
  ...ACTIVITY_MODULES,
  Secretarial: {
    viewedWith: "secretarial",
    records: ["secretarialCompany", "secretarialRecord", "secretarialDocument", "secretarialTemplate"],
  },
} as const;
export type LogModule = keyof typeof LOG_MODULES;
export const logModules = Object.keys(LOG_MODULES) as LogModule[];

const moduleOfRecord = new Map<string, LogModule>();
for (const module of logModules) {
  for (const record of LOG_MODULES[module].records) moduleOfRecord.set(record, module);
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

/** Whether somebody has changed something in a firm after that instant. Looks change nothing, and punches are of their day. */
export const isChangedSince = (store: Store, firm: string, instant: string): boolean =>
  store
    .sql(
      `SELECT 1 FROM audit WHERE firm = ? AND at > ? AND actorId IS NOT NULL
       AND substr(action, instr(action, '.') + 1) NOT IN ('revealed', 'pdfDownloaded', 'clockedIn', 'clockedOut') LIMIT 1`,
    )
    .get(firm, instant) !== undefined;

/** Who has added a record, and in which entry. What the server adds by itself may be somebody's all the same. */
export const readCreation = (store: Store, firm: string, table: TableName, id: string) =>
  store
    .sql(
      `SELECT ifnull(actorId, metadata ->> '$.addedFor') AS creatorId, number FROM audit
       WHERE +firm = ? AND entityType = ? AND entityId = ? AND action = ?`,
    )
    .get(firm, entityOf(table), id, `${entityOf(table)}.created`) as
    | { creatorId: string | null; number: number }
    | undefined;

/**
 * Whether somebody was taken off a task, or off a client in each of his roles, after an entry. A task's client counts as
 * well. What ended with the client has no entry.
 */
export const hasLeft = (store: Store, userId: string, above: string, number: number): boolean =>
  store
    .sql(
      `SELECT 1 FROM audit, json_each(metadata, '$.takenOff')
       WHERE entityId = :above AND number > :number AND value = :userId
       UNION ALL
       SELECT 1 FROM clientAssignees AS link
         LEFT JOIN audit ON entityId = link.id AND action = 'clientAssignee.deleted'
       WHERE "$clientId" = ifnull((SELECT "$clientId" FROM tasks WHERE id = :above), :above) AND "$userId" = :userId
       GROUP BY "$userId" HAVING count(number) = count(*) AND max(number) > :number`,
    )
    .get({ userId, above, number }) !== undefined;

/** Whose change has put somebody on a task, the last time. Old entries say only who was taken off: they count for all. */
export function readGiver(store: Store, firm: string, taskId: string, userId: string): string | null {
  const entry = store
    .sql(
      `SELECT actorId FROM audit WHERE +firm = ? AND entityId = ? AND (action = 'task.created'
         OR (metadata -> '$.takenOff' IS NOT NULL AND metadata -> '$.putOn' IS NULL)
         OR EXISTS (SELECT 1 FROM json_each(metadata, '$.putOn') WHERE value = ?))
       ORDER BY number DESC LIMIT 1`,
    )
    .get(firm, taskId, userId) as { actorId: string | null } | undefined;
  return entry?.actorId ?? null;
}

const listed = (place: string) => `${place} IN (SELECT value FROM json_each(?))`;
const FROM_ENTRY = "(at, number) >= (SELECT at, number FROM audit WHERE number = ?)";
const BEFORE_ENTRY = "(at, number) < (SELECT at, number FROM audit WHERE number = ?)";

/** Once days are asked for as well, SQLite would rather go through all that was done in them. */
function indexFor({ actorId, module }: LogQuery): string {
  if (actorId) return `INDEXED BY "audit by person"`;
  return module === undefined ? "" : `INDEXED BY "audit by module"`;
}

/** So many entries are looked at before others have their turn. Most who read find enough in the first. */
const FIRST_TURN = 500;
const LONGEST_TURN = 10_000;

/** A condition with its values. One without its value isn't asked for. */
type Asked = [condition: string, ...values: (string | number | null | undefined)[]];

/** What entries must fulfil: `placed` is answered by the index alone, for `others` each has to be looked at. */
function conditionsOf(
  firm: string,
  readerId: string | null,
  { entityType, entityId, sight, text, actors = [], from, to, ...query }: LogQuery,
  seen: ReadonlyMap<TableName, Condition>,
): { placed: Asked[]; others: Asked[] } {
  const isHistory = entityType && entityId;
  const placed: Asked[] = [
    // With the plus a record's few entries are looked up. Without it SQLite goes through the whole log, in its order.
    [isHistory ? "+firm = ?" : "firm = ?", firm],
    ["actorId = ?", query.actorId?.toLowerCase()],
    ["module = ?", query.module],
    ["at >= ?", from && startOfDay(from)],
    ["at < ?", to && startOfDay(to, 1)],
  ];
  const others: Asked[] = [];
  if (isHistory) {
    // With what lies under it: a task's checklist, expenses and files. What belongs to another module takes other rights.
    const id = entityId.toLowerCase();
    const module = moduleOf(entityType) ?? NO_MODULE;
    others.push([
      `number IN (SELECT number FROM audit WHERE entityId = ? AND (entityType = ? OR aboutId = entityId AND module = ?)
        UNION ALL SELECT number FROM audit WHERE aboutId = ? AND aboutId IS NOT entityId AND module = ?)`,
      ...[id, entityType, module],
      ...[id, module],
    ]);
  } else {
    others.push(["entityType = ?", entityType], ["entityId = ?", entityId?.toLowerCase()]);
  }
  if (text) {
    const isMeant = `(instr(lower(summary), lower(?)) OR ${listed("actorId")})`;
    others.push([isMeant, text, JSON.stringify(actors)]);
  }
  if (sight) {
    const { modules, teamModules, team } = sight;
    others.push([
      `(actorId IS ? OR ${listed("ifnull(module, '')")} OR (${listed("module")} AND ${listed("actorId")}))`,
      readerId,
      ...[modules, teamModules, team].map((list) => JSON.stringify(list)),
    ]);
  }
  for (const [table, { sql, values }] of seen) {
    others.push([
      `(aboutTable IS NOT '${table}' OR actorId IS ? OR aboutId IN (SELECT "${table}".id FROM "${table}" WHERE ${sql}))`,
      readerId,
      ...values,
    ]);
  }

  return { placed, others };
}

/**
 * The newest entries first. Those about a record of a table in `seen` need its condition, or to be the reader's own. The
 * whole log may have to be looked at for a few.
 */
export async function readEntries(
  store: Store,
  firm: string,
  readerId: string | null,
  query: LogQuery,
  seen: ReadonlyMap<TableName, Condition>,
): Promise<Page<KeptEntry>> {
  const { limit, cursor } = query;
  const isHistory = query.entityType && query.entityId;
  const { placed, others } = conditionsOf(firm, readerId, query, seen);
  const select = (what: string, asked: Asked[], most: string, ...given: number[]) => {
    const meant = asked.filter((condition) => !condition.includes(undefined));
    return store
      .sql(
        `SELECT ${what} FROM audit ${isHistory ? "" : indexFor(query)}
         WHERE ${meant.map(([condition]) => condition).join(" AND ")} ORDER BY at DESC, number DESC LIMIT ${most}`,
      )
      .all(...(meant.flatMap(([, ...values]) => values) as string[]), ...given) as unknown as KeptEntry[];
  };

  const found: KeptEntry[] = [];
  let last = cursor ? Number(cursor) || 0 : undefined;
  let turn = FIRST_TURN;
  do {
    const left: Asked[] = [...placed, [BEFORE_ENTRY, last]];
    const [end] = isHistory ? [] : select("number", left, "1 OFFSET ?", turn);
    found.push(
      ...select("*", [...left, [FROM_ENTRY, end?.number], ...others], "?", limit + 1 - found.length),
    );
    last = end?.number;
    turn = Math.min(2 * turn, LONGEST_TURN);
    if (last && found.length <= limit) await setImmediate();
  } while (last && found.length <= limit);
  const items = found.slice(0, limit);
  const hasMore = found.length > limit;
  return { items, hasMore, cursor: hasMore ? String(items.at(-1)?.number) : null };
}
