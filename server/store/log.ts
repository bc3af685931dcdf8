import { randomUUID } from "node:crypto";
import { setImmediate } from "node:timers/promises";
import { ACTIVITY_MODULES } from "@/contract/constants/auditLog";
import { startOfDay } from "./clock";
import type { Actor } from "./firm";
import type { Page } from "./pages";
import type { Store } from "./store";
import type { TableName } from "./tables";
import type { RecordCondition } from "./visibility";

export interface LogEntry {
  /** The type of the record, and what happened to it: "client.created". */
  action: string;
  entityId: string | null;
  /** The sentence that follows the user's name: "added the client Asha Traders". */
  summary: string;
  /** The entry is shown only to users who may see this record. */
  about?: { table: TableName; id: string };
  metadata?: unknown;
}

interface StoredLogEntry {
  /** A running number across all firms. */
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

/** Which entries a user may read, apart from their own. */
export interface LogVisibility {
  /** Modules in which the user may read the entries of all staff members. */
  modules: string[];
  /** Modules in which the user may read only the entries of the staff members in `team`. */
  teamModules: string[];
  team: string[];
}

export interface LogQuery {
  limit: number;
  cursor?: string | null;
  visibility?: LogVisibility;
  actorId?: string;
  module?: string;
  entityType?: string;
  /** Together with `entityType`, this selects the history of one record. */
  entityId?: string;
  /** The first and the last day, in Indian time. */
  from?: string;
  to?: string;
  /**
   * Finds entries with this text in the summary, and entries of `actors`: the ids of the users whose names contain the
   * text.
   */
  text?: string;
  actors?: string[];
}

/** Stands for the module of entries that belong to none, such as those about the firm itself. */
export const NO_MODULE = "";

/** The activity log has no filter for secretarial registers, but their entries have a module too. */
export const LOG_MODULES = {
  ...ACTIVITY_MODULES,
  Secretarial: {
    viewedWith: "secretarial",
    records: ["secretarialCompany", "secretarialRecord", "secretarialDocument", "secretarialTemplate"],
  },
} as const;
export type LogModule = keyof typeof LOG_MODULES;
export const logModules = Object.keys(LOG_MODULES) as LogModule[];

const modulesByEntityType = new Map<string, LogModule>();
for (const module of logModules) {
  for (const entityType of LOG_MODULES[module].records) modulesByEntityType.set(entityType, module);
}

/** `LOG_MODULES` contains some types of record only in the plural. */
export const logModuleOf = (entityType: string): LogModule | undefined =>
  modulesByEntityType.get(entityType) ??
  modulesByEntityType.get(`${entityType}s`) ??
  modulesByEntityType.get(entityType.replace(/y$/, "ies"));

/** What the audit log calls the type of a table's records: "clientContact" for the table "clientContacts". */
export const logEntityTypeOf = (table: TableName): string => table.replace(/ies$/, "y").replace(/s$/, "");

export function writeLogEntry(
  store: Store,
  firmId: string,
  actor: Actor,
  { action, entityId, summary, about, metadata }: LogEntry,
): void {
  const [entityType] = action.split(".", 1);
  const module = logModuleOf(entityType) ?? (about && logModuleOf(logEntityTypeOf(about.table)));
  store
    .prepare(
      `INSERT INTO audit
       (id, firm, at, actorId, action, entityType, entityId, module, summary, metadata, aboutTable, aboutId)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    )
    .run(
      randomUUID(),
      firmId,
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

export interface FirmLogEntry extends StoredLogEntry {
  firm: string;
}

/** Returns entries of all firms, the oldest first. */
export const readLogEntriesAfter = (store: Store, entryNumber: number, limit: number): FirmLogEntry[] =>
  store
    .prepare("SELECT * FROM audit WHERE number > ? ORDER BY number LIMIT ?")
    .all(entryNumber, limit) as unknown as FirmLogEntry[];

export const lastLogEntryNumber = (store: Store): number =>
  (store.prepare("SELECT ifnull(max(number), 0) AS last FROM audit").get() as { last: number }).last;

/** Revealed passwords, PDF downloads and attendance punches don't count as changes. */
export const hasUserChangesSince = (store: Store, firmId: string, since: string): boolean =>
  store
    .prepare(
      `SELECT 1 FROM audit WHERE firm = ? AND at > ? AND actorId IS NOT NULL
       AND substr(action, instr(action, '.') + 1) NOT IN ('revealed', 'pdfDownloaded', 'clockedIn', 'clockedOut') LIMIT 1`,
    )
    .get(firmId, since) !== undefined;

/**
 * The user who added a record, and the number of that log entry. If the server added it for a user, the entry's
 * metadata contains their id as `addedFor`.
 */
export const readCreationEntry = (store: Store, firmId: string, table: TableName, id: string) =>
  store
    .prepare(
      `SELECT ifnull(actorId, metadata ->> '$.addedFor') AS creatorId, number FROM audit
       WHERE +firm = ? AND entityType = ? AND entityId = ? AND action = ?`,
    )
    .get(firmId, logEntityTypeOf(table), id, `${logEntityTypeOf(table)}.created`) as
    | { creatorId: string | null; number: number }
    | undefined;

/**
 * Whether a user was removed from a task, or from its client, after the log entry `entryNumber`. Removal from a client
 * counts only once the user has lost all roles there. Assignments that were deleted together with the client don't
 * count.
 */
export const wasUnassignedAfter = (
  store: Store,
  userId: string,
  taskOrClientId: string,
  entryNumber: number,
): boolean =>
  store
    .prepare(
      `SELECT 1 FROM audit, json_each(metadata, '$.takenOff')
       WHERE entityId = :taskOrClientId AND number > :entryNumber AND value = :userId
       UNION ALL
       SELECT 1 FROM clientAssignees AS link
         LEFT JOIN audit ON entityId = link.id AND action = 'clientAssignee.deleted'
       WHERE "$clientId" = ifnull((SELECT "$clientId" FROM tasks WHERE id = :taskOrClientId), :taskOrClientId) AND "$userId" = :userId
       GROUP BY "$userId" HAVING count(number) = count(*) AND max(number) > :entryNumber`,
    )
    .get({ userId, taskOrClientId, entryNumber }) !== undefined;

/**
 * The user who last assigned `userId` to a task. Old entries list only the removed members (`takenOff`), so they count
 * as possible assignments.
 */
export function readTaskAssigner(
  store: Store,
  firmId: string,
  taskId: string,
  userId: string,
): string | null {
  const entry = store
    .prepare(
      `SELECT actorId FROM audit WHERE +firm = ? AND entityId = ? AND (action = 'task.created'
         OR (metadata -> '$.takenOff' IS NOT NULL AND metadata -> '$.putOn' IS NULL)
         OR EXISTS (SELECT 1 FROM json_each(metadata, '$.putOn') WHERE value = ?))
       ORDER BY number DESC LIMIT 1`,
    )
    .get(firmId, taskId, userId) as { actorId: string | null } | undefined;
  return entry?.actorId ?? null;
}

/**
 * The days on which staff members were deactivated or deleted, and on which they returned. `returnedOn` is null until
 * they are reactivated. The days are in UTC, like those of the attendance.
 */
export const readStaffDepartures = (store: Store, firmId: string, staffIds: readonly string[]) =>
  store
    .prepare(
      `SELECT entityId AS userId, substr(at, 1, 10) AS leftOn, (
         SELECT substr(min(at), 1, 10) FROM audit AS later
         WHERE later.entityId = audit.entityId AND later.action = 'staff.reactivated' AND later.number > audit.number
       ) AS returnedOn
       FROM audit WHERE +firm = ? AND action IN ('staff.deactivated', 'staff.deleted')
         AND entityId IN (SELECT value FROM json_each(?))`,
    )
    .all(firmId, JSON.stringify(staffIds)) as { userId: string; leftOn: string; returnedOn: string | null }[];

const inListCondition = (column: string) => `${column} IN (SELECT value FROM json_each(?))`;
const FROM_ENTRY = "(at, number) >= (SELECT at, number FROM audit WHERE number = ?)";
const BEFORE_ENTRY = "(at, number) < (SELECT at, number FROM audit WHERE number = ?)";

/** Without this hint, SQLite would read all entries of the requested days. */
function chooseIndex({ actorId, module }: LogQuery): string {
  if (actorId) return `INDEXED BY "audit by person"`;
  return module === undefined ? "" : `INDEXED BY "audit by module"`;
}

/** How many entries are searched before other requests run in between. The first slice is usually enough for a page. */
const FIRST_SLICE_SIZE = 500;
const MAX_SLICE_SIZE = 10_000;

/** An SQL condition with its values. It is ignored if one of them is undefined. */
type SqlCondition = [condition: string, ...values: (string | number | null | undefined)[]];

/**
 * SQLite checks the `indexed` conditions in an index alone, but has to read every entry for the `perEntry` conditions.
 */
function buildLogConditions(
  firmId: string,
  readerId: string | null,
  { entityType, entityId, visibility, text, actors = [], from, to, ...query }: LogQuery,
  visibleRecordConditions: ReadonlyMap<TableName, RecordCondition>,
): { indexed: SqlCondition[]; perEntry: SqlCondition[] } {
  const isHistory = entityType && entityId;
  const indexed: SqlCondition[] = [
    // The plus sign makes SQLite look up the few entries of a record, instead of reading the whole log in order.
    [isHistory ? "+firm = ?" : "firm = ?", firmId],
    ["actorId = ?", query.actorId?.toLowerCase()],
    ["module = ?", query.module],
    ["at >= ?", from && startOfDay(from)],
    ["at < ?", to && startOfDay(to, 1)],
  ];
  const perEntry: SqlCondition[] = [];
  if (isHistory) {
    // A task's history includes its checklist, expenses and files. Records of other modules are left out, because they
    // need other rights.
    const id = entityId.toLowerCase();
    const module = logModuleOf(entityType) ?? NO_MODULE;
    perEntry.push([
      `number IN (SELECT number FROM audit WHERE entityId = ? AND (entityType = ? OR aboutId = entityId AND module = ?)
        UNION ALL SELECT number FROM audit WHERE aboutId = ? AND aboutId IS NOT entityId AND module = ?)`,
      ...[id, entityType, module],
      ...[id, module],
    ]);
  } else {
    perEntry.push(["entityType = ?", entityType], ["entityId = ?", entityId?.toLowerCase()]);
  }
  if (text) {
    const matchesText = `(instr(lower(summary), lower(?)) OR ${inListCondition("actorId")})`;
    perEntry.push([matchesText, text, JSON.stringify(actors)]);
  }
  if (visibility) {
    const { modules, teamModules, team } = visibility;
    perEntry.push([
      `(actorId IS ? OR ${inListCondition("ifnull(module, '')")} OR (${inListCondition("module")} AND ${inListCondition("actorId")}))`,
      readerId,
      ...[modules, teamModules, team].map((list) => JSON.stringify(list)),
    ]);
  }
  for (const [table, { sql, values }] of visibleRecordConditions) {
    perEntry.push([
      `(aboutTable IS NOT '${table}' OR actorId IS ? OR aboutId IN (SELECT "${table}".id FROM "${table}" WHERE ${sql}))`,
      readerId,
      ...values,
    ]);
  }

  return { indexed, perEntry };
}

/**
 * Returns the newest entries first. An entry about a record is included only if the record meets its table's condition
 * in `visibleRecordConditions`, or if the reader made the change. `readerId` is null if the server itself reads the
 * log. The log is searched in slices, because few entries may match.
 */
export async function readLogEntries(
  store: Store,
  firmId: string,
  readerId: string | null,
  query: LogQuery,
  visibleRecordConditions: ReadonlyMap<TableName, RecordCondition>,
): Promise<Page<StoredLogEntry>> {
  const { limit, cursor } = query;
  const isHistory = query.entityType && query.entityId;
  const { indexed, perEntry } = buildLogConditions(firmId, readerId, query, visibleRecordConditions);
  const select = (columns: string, conditions: SqlCondition[], limitSql: string, ...limitValue: number[]) => {
    const usedConditions = conditions.filter((condition) => !condition.includes(undefined));
    return store
      .prepare(
        `SELECT ${columns} FROM audit ${isHistory ? "" : chooseIndex(query)}
         WHERE ${usedConditions.map(([condition]) => condition).join(" AND ")} ORDER BY at DESC, number DESC LIMIT ${limitSql}`,
      )
      .all(
        ...(usedConditions.flatMap(([, ...values]) => values) as string[]),
        ...limitValue,
      ) as unknown as StoredLogEntry[];
  };

  const entries: StoredLogEntry[] = [];
  let previousSliceEnd = cursor ? Number(cursor) || 0 : undefined;
  let sliceSize = FIRST_SLICE_SIZE;
  do {
    const remaining: SqlCondition[] = [...indexed, [BEFORE_ENTRY, previousSliceEnd]];
    const [sliceEnd] = isHistory ? [] : select("number", remaining, "1 OFFSET ?", sliceSize);
    entries.push(
      ...select(
        "*",
        [...remaining, [FROM_ENTRY, sliceEnd?.number], ...perEntry],
        "?",
        limit + 1 - entries.length,
      ),
    );
    previousSliceEnd = sliceEnd?.number;
    sliceSize = Math.min(2 * sliceSize, MAX_SLICE_SIZE);
    if (previousSliceEnd && entries.length <= limit) await setImmediate();
  } while (previousSliceEnd && entries.length <= limit);
  const items = entries.slice(0, limit);
  const hasMore = entries.length > limit;
  return { items, hasMore, cursor: hasMore ? String(items.at(-1)?.number) : null };
}
