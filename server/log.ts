import { randomUUID } from "node:crypto";
import { ACTIVITY_MODULES, type ActivityModule } from "@/contract/choices/auditLog";
import type { Actor, Page, Store } from "./store";

export interface LogEntry {
  /** The record, a point, what happened: "client.created". */
  action: string;
  entityId: string | null;
  /** A sentence with the record's name, after who did it: "added the client Asha Traders". */
  summary: string;
  /** Where in the activity log it is listed, if the record's own name doesn't tell. */
  module?: ActivityModule;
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
  module: ActivityModule | null;
  summary: string;
  /** As JSON. */
  metadata: string | null;
}

/** Whose entries somebody may read. One's own are always among them. */
export interface Sight {
  readerId: string;
  /** Everybody's in these modules. */
  modules: string[];
  /** The team's alone in these. */
  teamModules: string[];
  team: string[];
}

interface LogQuery {
  limit: number;
  cursor?: string | null;
  sight?: Sight;
  actorId?: string;
  module?: string;
  entityType?: string;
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

const moduleOfRecord = new Map<string, ActivityModule>();
for (const [module, records] of Object.entries(ACTIVITY_MODULES)) {
  for (const record of records) moduleOfRecord.set(record, module as ActivityModule);
}

/** Where a record's entries are listed. The catalogue names some records by their plural alone. */
export const moduleOf = (record: string): ActivityModule | undefined =>
  moduleOfRecord.get(record) ?? moduleOfRecord.get(`${record}s`);

export function writeEntry(
  store: Store,
  firm: string,
  actor: Actor,
  { action, entityId, summary, module, metadata }: LogEntry,
): void {
  const [entityType] = action.split(".", 1);
  store
    .sql(
      `INSERT INTO audit (id, firm, at, actorId, action, entityType, entityId, module, summary, metadata)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    )
    .run(
      randomUUID(),
      firm,
      actor.now(),
      actor.id,
      action,
      entityType,
      entityId,
      module ?? moduleOf(entityType) ?? null,
      summary,
      metadata === undefined ? null : JSON.stringify(metadata),
    );
}

const listed = (place: string) => `${place} IN (SELECT value FROM json_each(?))`;
const DAY = "date(at, '+330 minutes')";

/** The newest entries first. */
export function readEntries(store: Store, firm: string, query: LogQuery): Page<KeptEntry> {
  const conditions = ["firm = ?"];
  const values: (string | number)[] = [firm];
  const where = (condition: string, ...given: (string | number | undefined)[]) => {
    if (given.includes(undefined)) return;
    conditions.push(condition);
    values.push(...(given as string[]));
  };
  const { limit, cursor, sight, text, actors = [] } = query;
  where("entityType = ?", query.entityType);
  where("entityId = ?", query.entityId?.toLowerCase());
  where("actorId = ?", query.actorId?.toLowerCase());
  where("module = ?", query.module);
  where(`${DAY} >= ?`, query.from);
  where(`${DAY} <= ?`, query.to);
  if (cursor) where("(at, number) < (SELECT at, number FROM audit WHERE number = ?)", Number(cursor) || 0);
  if (text) where(`(instr(lower(summary), lower(?)) OR ${listed("actorId")})`, text, JSON.stringify(actors));
  if (sight) {
    const { readerId, modules, teamModules, team } = sight;
    where(
      `(actorId = ? OR ${listed("ifnull(module, '')")} OR (${listed("module")} AND ${listed("actorId")}))`,
      readerId,
      ...[modules, teamModules, team].map((list) => JSON.stringify(list)),
    );
  }
  const found = store
    .sql(`SELECT * FROM audit WHERE ${conditions.join(" AND ")} 
       ORDER BY at DESC, number DESC LIMIT ${limit + 1}`)
    .all(...values) as unknown as KeptEntry[];
  const items = found.slice(0, limit);
  const hasMore = found.length > limit;
  return { items, hasMore, cursor: hasMore ? String(items.at(-1)?.number) : null };
}
