import { randomUUID } from "node:crypto";
import { isDeepStrictEqual } from "node:util";
import { Files } from "./files";
import {
  type LogQuery,
  logEntityTypeOf,
  readCreationEntry,
  readLogEntries,
  readStaffDepartures,
  readTaskAssigner,
  wasUnassignedAfter,
  writeLogEntry,
} from "./log";
import { normalizeRecord } from "./normalizeRecord";
import { cursorAfter, decodeCursor, type Page, type PageQuery } from "./pages";
import { ReadDependencies } from "./readDependencies";
import { Refusal } from "./refusal";
import type { SqlValue, Store } from "./store";
import {
  hasVisibilityRule,
  type NewRecord,
  type NoUndefinedValues,
  type NoUnknownFields,
  type NullableOptionals,
  type RecordOf,
  type TableName,
  tableNames,
  tableOf,
  tablesWithVisibilityRule,
  type Where,
} from "./tables";
import {
  accessCondition,
  FULL_ACCESS,
  portalCondition,
  type RecordAccess,
  type RecordCondition,
  type StaffFilter,
} from "./visibility";
import { logSentence, partialAccessMessage, type RecordEvent, recordName, recordNoun } from "./wording";

/** The user who makes a change, and the clock for its timestamps. */
export interface Actor {
  /** Null for changes that the server makes automatically. */
  id: string | null;
  now: () => string;
}

/** Replaces parts of the audit log's standard entry for a change. */
interface LogDetails {
  /** The second part of the entry's action: "statusChanged" in "task.statusChanged". */
  happened?: string;
  /** The sentence that follows the user's name: "moved the task GSTR-3B to Completed". */
  summary?: string;
  metadata?: unknown;
}

const splitWords = (typed = "") => typed.split(/\s+/).filter(Boolean);
const versionOf = (record: object | undefined) => (record as { version?: number } | undefined)?.version;
/** The ids in a field that contains one id, a list of ids, or nothing. */
const linkedIds = (record: object | undefined, field: string): string[] => {
  const value = record?.[field as never] as string | string[] | null | undefined;
  return value ? [value].flat() : [];
};

/**
 * One firm's records, files and audit log. It returns only records that the caller may see, and changes only those that
 * the caller may edit.
 */
export class Firm {
  constructor(
    protected readonly store: Store,
    readonly id: string,
    protected readonly actor: Actor,
    private readonly access: RecordAccess = FULL_ACCESS,
    /** The tables that were read. A cached answer stays valid until one of them changes. */
    readonly dependencies = new ReadDependencies(),
  ) {}

  /** The user's id, or the firm's id if the server itself makes the request. */
  get requesterId(): string {
    return this.actor.id ?? this.id;
  }

  /** The server can't detect changes of files, so an answer with files isn't cached. */
  get files(): Files {
    this.dependencies.isUncacheable = true;
    return new Files(this.store, this.id);
  }

  /** False once a table in `dependencies` has changed since it was read. */
  get isUnchanged(): boolean {
    for (const [table, version] of this.dependencies.tableVersions) {
      if (this.store.tableVersion(this.id, table) !== version) return false;
    }
    return true;
  }

  /** The same firm without checks of the caller's rights. */
  get unrestricted(): UnrestrictedFirm {
    return new UnrestrictedFirm(this.store, this.id, this.actor, FULL_ACCESS, this.dependencies);
  }

  /** Two callers with the same key see the same records of a table, so they can share a cached reply. */
  visibilityCacheKey(table: TableName): string {
    const staffFilter = this.access.readFilter(table);
    return staffFilter === "all" ? staffFilter : [...staffFilter].join(" ");
  }

  /** The staff members whose records in a table the caller may see. Includes members who have no records yet. */
  staffWithVisibleRecords(table: TableName): StaffFilter {
    this.#trackRead(table);
    if (this.access !== FULL_ACCESS) this.dependencies.facets.add(table);
    return this.access.readFilter(table);
  }

  get<N extends TableName>(table: N, id: string): RecordOf<N> | undefined {
    return this.store.readOne(table, this.id, id, this.#visibleCondition(table));
  }

  getOrThrow<N extends TableName>(table: N, id: string): RecordOf<N> {
    const record = this.get(table, id);
    if (record) return record;
    const isHidden = this.store.readOne(table, this.id, id) !== undefined;
    // When the app deletes a record, it recognises a hidden one by the words "isn't among".
    throw new Refusal(
      "not_found",
      isHidden
        ? `This ${recordNoun(table)} isn't among those that you can see.`
        : `This ${recordNoun(table)} doesn't exist any more.`,
    );
  }

  /** Loads a table into the cache in slices, so that other requests can run in between. */
  async preload(table: TableName): Promise<void> {
    await this.store.preload(table, this.id);
  }

  /**
   * `between` limits the list to a range of the field that the table is sorted by, such as two dates. Both ends are
   * included.
   */
  list<N extends TableName>(
    table: N,
    where: Where<N> = {} as Where<N>,
    between?: readonly [first: SqlValue, last: SqlValue],
  ): RecordOf<N>[] {
    const { parents } = tableOf(table);
    // A single parent has few records, such as a client's contacts. Checking each of them is cheaper than collecting
    // the ids of all records that the caller may see.
    const hasParentId = Object.keys(parents).some(
      (field) => typeof where[field as keyof Where<N>] === "string",
    );
    const condition = this.#answerCondition(table, hasParentId ? "check each" : "collect ids");
    return this.store.read(table, this.id, where, { condition, between });
  }

  find<N extends TableName>(table: N, where: Where<N>): RecordOf<N> | undefined {
    return this.store.read(table, this.id, where, { condition: this.#answerCondition(table), limit: 1 })[0];
  }

  /** Finds records whose `search` fields contain every word of the typed text. */
  search<N extends TableName>(
    table: N,
    typed: string | undefined,
    where: Where<N> = {} as Where<N>,
  ): RecordOf<N>[] {
    const condition = this.#answerCondition(table, "collect ids");
    return this.store.read(table, this.id, where, { condition, words: splitWords(typed) });
  }

  /** The cursor is the position of the page's last record, so it stays valid when records are added or deleted. */
  page<N extends TableName>(
    table: N,
    { limit, cursor, q }: PageQuery,
    where: Where<N> = {} as Where<N>,
  ): Page<RecordOf<N>> {
    const records = this.store.read(table, this.id, where, {
      condition: this.#answerCondition(table, "collect ids"),
      after: cursor ? decodeCursor(cursor) : undefined,
      limit: limit + 1,
      words: splitWords(q),
    });
    const items = records.slice(0, limit);
    const hasMore = records.length > limit;
    const last = items.at(-1);
    return { items, hasMore, cursor: hasMore && last ? cursorAfter(table, last) : null };
  }

  /** Includes records that are deleted or hidden from the caller, because other records show their names. */
  namesById(table: TableName): ReadonlyMap<string, string> {
    this.#trackShown(table);
    return this.store.namesById(table, this.id);
  }

  /** The name of one record, even if it is deleted. Cheaper than `namesById()` if only a few names are needed. */
  nameOf(table: TableName, id: string): string {
    return recordName(table, this.getIncludingDeleted(table, id));
  }

  /** Also returns a record that is hidden from the caller, because other records show parts of it. */
  getIncludingDeleted<N extends TableName>(table: N, id: string): RecordOf<N> | undefined {
    this.#trackShown(table);
    return this.store.readOne(table, this.id, id, undefined, "including deleted");
  }

  /** Returns fields that other records show, such as a client's code. Includes deleted and hidden records. */
  detailsById<N extends TableName, F extends keyof RecordOf<N> & string>(
    table: N,
    ...fields: F[]
  ): ReadonlyMap<string, Pick<RecordOf<N>, F>> {
    this.#trackShown(table);
    return this.store.detailsById(table, this.id, fields);
  }

  /** Like `detailsById()`, but reads only matching records: cheaper for tables that grow every year. */
  detailsByIdWhere<N extends TableName, F extends keyof RecordOf<N> & string>(
    table: N,
    where: Where<N>,
    ...fields: F[]
  ): ReadonlyMap<string, Pick<RecordOf<N>, F>> {
    this.#trackShown(table);
    return this.store.detailsByIdWhere(table, this.id, where, fields);
  }

  /** The new record may contain the same references as `sourceRecord`, even to records that have been deleted. */
  add<N extends TableName, Given extends NewRecord<N>>(
    table: N,
    fields: Given & NoUnknownFields<Given, NewRecord<N>>,
    logDetails: LogDetails = {},
    sourceRecord?: object,
  ): RecordOf<N> {
    const record = normalizeRecord(table, {
      ...this.#timestamps(table, "createdAt", "updatedAt"),
      id: randomUUID(),
      ...fields,
    });
    return this.runInTransaction(() => {
      this.#checkReferences(table, record, sourceRecord);
      this.#checkUnique(table, record);
      const added = this.saveRecord(table, record);
      this.#logEvent("created", table, added, logDetails);
      return added;
    });
  }

  /**
   * Null clears a field, and undefined leaves it unchanged. An edit that changes nothing is neither saved nor logged.
   */
  edit<N extends TableName, Given extends Partial<NullableOptionals<RecordOf<N>>>>(
    table: N,
    id: string,
    changes: Given & NoUnknownFields<Given, RecordOf<N>> & NoUndefinedValues<Given>,
    logDetails: LogDetails = {},
  ): RecordOf<N> {
    return this.runInTransaction(() => {
      const before = this.getEditableOrThrow(table, id);
      this.#checkVersion(table, before, changes);
      const givenValues = Object.entries(changes).filter(([, value]) => value !== undefined);
      const changed = normalizeRecord(table, {
        ...before,
        ...Object.fromEntries(givenValues),
        id: before.id,
      });
      if (isDeepStrictEqual(changed, before)) return before;
      this.#checkReferences(table, changed, before);
      this.#checkUnique(table, changed, before);
      const record = this.saveRecord(table, { ...changed, ...this.#timestamps(table, "updatedAt") });
      this.#logEvent("updated", table, record, logDetails);
      return record;
    });
  }

  /**
   * Soft-deletes a record and its children, except for tables with `survivesParents`. Other records still show its
   * name.
   */
  remove<N extends TableName>(table: N, id: string, logDetails: LogDetails = {}): RecordOf<N> {
    return this.store.joinTransaction(() => {
      const record = this.getEditableOrThrow(table, id);
      this.unrestricted.softDelete(table, record);
      this.#logEvent("deleted", table, record, logDetails);
      return record;
    });
  }

  /** Adds an entry about a record to the audit log. */
  log<N extends TableName>(
    table: N,
    record: RecordOf<N>,
    logDetails: Required<Pick<LogDetails, "happened" | "summary">> & LogDetails,
  ): void {
    if (!tableOf(table).noun) return;
    const { happened, ...entry } = logDetails;
    const action = `${logEntityTypeOf(table)}.${happened}`;
    writeLogEntry(this.store, this.id, this.actor, {
      ...entry,
      action,
      entityId: record.id,
      about: this.#visibilityRecord(table, record),
    });
  }

  /** Returns only entries that the caller may see. The server can't detect new entries, so the answer isn't cached. */
  readLog(query: LogQuery): ReturnType<typeof readLogEntries> {
    this.dependencies.isUncacheable = true;
    const conditions = tablesWithVisibilityRule.flatMap((name) => {
      const condition = this.#visibleCondition(name, "collect ids");
      return condition ? [[name, condition] as const] : [];
    });
    return readLogEntries(this.store, this.id, this.actor.id, query, new Map(conditions));
  }

  runInTransaction<T>(run: () => T): T {
    return this.store.runInTransaction(run);
  }

  /** Raises the record's `version` if its table has versions. */
  protected saveRecord<N extends TableName>(table: N, record: RecordOf<N>): RecordOf<N> {
    let next = record;
    if (tableOf(table).version) {
      const before = this.store.readOne(table, this.id, record.id, undefined, "including deleted");
      next = { ...record, version: (versionOf(before) ?? 0) + 1 };
    }
    this.markDependentTableChanged(table, next);
    this.store.write(table, this.id, next);
    return next;
  }

  /**
   * Marks the table in `shownIn` as changed if a record is added or deleted, or if one of the fields shown there
   * changes. Omit `next` for a deleted record.
   */
  protected markDependentTableChanged(table: TableName, next?: object & { id: string }): void {
    const { shownIn } = tableOf(table);
    if (!shownIn) return;
    const before = next && this.store.readOne(table, this.id, next.id);
    const isUnchanged = (field: string) =>
      isDeepStrictEqual(before?.[field as never], next?.[field as never]);
    if (!before || !shownIn.fields.every(isUnchanged))
      this.store.markChanged(shownIn.table as TableName, this.id);
  }

  /** Refuses changes to an outdated version, because they would overwrite another user's changes. */
  #checkVersion(table: TableName, before: object, changes: object): void {
    const version = versionOf(changes);
    if (!tableOf(table).version || version === undefined || version === versionOf(before)) return;
    const message = `A colleague has changed this ${recordNoun(table)} since you opened it. Check the changes before you save.`;
    throw new Refusal("conflict", message, { fieldErrors: { madeOf: [message] } });
  }

  /** The current time for those of the named fields that the table has. */
  #timestamps(table: TableName, ...names: string[]): Record<string, string> {
    const { fields } = tableOf(table);
    return Object.fromEntries(names.filter((name) => name in fields).map((name) => [name, this.actor.now()]));
  }

  /** Must be called before the table is read, so that a later change is noticed. */
  #trackRead(table: TableName): void {
    const { tableVersions } = this.dependencies;
    if (!tableVersions.has(table)) tableVersions.set(table, this.store.tableVersion(this.id, table));
  }

  #trackShown(table: TableName): void {
    this.dependencies.shownTables.add(table);
    this.#trackRead(table);
  }

  /** Returns `#visibleCondition()`, and remembers that the answer to the caller contains records of this table. */
  #answerCondition(table: TableName, strategy?: "check each" | "collect ids"): RecordCondition | undefined {
    this.dependencies.shownTables.add(table);
    return this.#visibleCondition(table, strategy);
  }

  /** The SQL condition for the records that the caller may see. Undefined if the caller may see the whole table. */
  #visibleCondition(table: TableName, strategy?: "check each" | "collect ids"): RecordCondition | undefined {
    this.#trackRead(table);
    const getStaffFilter = (ruleTable: TableName) => {
      if (this.access !== FULL_ACCESS) this.dependencies.facets.add(ruleTable);
      return this.access.readFilter(ruleTable);
    };
    const { clients } = this.access;
    const condition = clients
      ? portalCondition(clients, table)
      : accessCondition(table, getStaffFilter, strategy);
    for (const other of condition?.reads ?? []) this.#trackRead(other);
    return condition;
  }

  /**
   * Returns a record that the caller may edit. Pass `access.addFilter` for a parent that the caller wants to add a
   * record to.
   */
  getEditableOrThrow<N extends TableName>(
    table: N,
    id: string,
    getStaffFilter = this.access.editFilter,
  ): RecordOf<N> {
    const record = this.getOrThrow(table, id);
    if (this.isEditable(table, record, getStaffFilter)) return record;
    const label = recordName(table, record) || `this ${recordNoun(table)}`;
    throw new Refusal("forbidden", partialAccessMessage(table) ?? `You can see ${label}, but not change it.`);
  }

  /**
   * Whether the caller may edit a record that they see. They may if they added it, or if their right covers the staff
   * members to whom the record or its parent belongs.
   */
  isEditable(
    table: TableName,
    record: object & { id: string },
    getStaffFilter = this.access.editFilter,
  ): boolean {
    const condition = accessCondition(table, getStaffFilter, "check each", "all");
    const isAllowed = !condition || this.store.readOne(table, this.id, record.id, condition) !== undefined;
    return isAllowed || this.#isAddedByCaller(table, record);
  }

  /** The user who added a record. Null once the user has been removed from the record's client or task. */
  getOwnerId(table: TableName, record: object & { id: string }): string | null {
    const { creatorId = null, number = 0 } = readCreationEntry(this.store, this.id, table, record.id) ?? {};
    const clientOrTask = this.#visibilityRecord(table, record);
    return creatorId && clientOrTask && wasUnassignedAfter(this.store, creatorId, clientOrTask.id, number)
      ? null
      : creatorId;
  }

  /**
   * Whether the caller added a record or one of its parents, such as the invoice of a follow-up. Records without
   * parents belong to the whole firm, whoever added them: services, for example.
   */
  #isAddedByCaller(table: TableName, record: object & { id: string }): boolean {
    const { visibility, parents } = tableOf(table);
    if (visibility || Object.keys(parents).length === 0 || !this.actor.id) return false;
    if (this.getOwnerId(table, record) === this.actor.id) return true;
    return Object.entries(parents).some(([field, parentTable]) =>
      linkedIds(record, field).some((id) => {
        const parent = this.store.readOne(parentTable, this.id, id, undefined, "including deleted");
        return parent && this.#isAddedByCaller(parentTable, parent);
      }),
    );
  }

  /**
   * Refuses new references to records that the caller can't see, and new parents that the caller can't add records to.
   */
  #checkReferences<N extends TableName>(table: N, record: RecordOf<N>, before?: object): void {
    const { parents, references } = tableOf(table);
    for (const [field, linkedTable] of Object.entries({ ...references, ...parents })) {
      const previousIds = new Set(linkedIds(before, field));
      for (const id of linkedIds(record, field)) {
        if (previousIds.has(id)) continue;
        if (field in parents) this.getEditableOrThrow(linkedTable, id, this.access.addFilter);
        else this.getOrThrow(linkedTable, id);
      }
    }
  }

  /** Also finds duplicates among records that the caller can't see. */
  #checkUnique<N extends TableName>(table: N, record: RecordOf<N>, before?: RecordOf<N>): void {
    for (const [field, label] of Object.entries(tableOf(table).unique)) {
      const value = record[field as keyof RecordOf<N>];
      if (!value || value === before?.[field as keyof RecordOf<N>]) continue;
      const other = this.unrestricted.find(table, { [field]: value } as never);
      if (!other || other.id === record.id) continue;
      const message = `Another ${recordNoun(table)} already has the ${label} ${other[field as keyof RecordOf<N>]}.`;
      throw new Refusal("conflict", message, { fieldErrors: { [field]: [message] } });
    }
  }

  #logEvent<N extends TableName>(
    happened: RecordEvent,
    table: N,
    record: RecordOf<N>,
    logDetails: LogDetails,
  ): void {
    // Tables without a noun aren't logged.
    if (!tableOf(table).noun) return;
    const summary =
      logDetails.summary ?? logSentence(happened, table, record, this.#parentNames(table, record));
    this.log(table, record, { happened, ...logDetails, summary });
  }

  #parentNames(table: TableName, record: object): string[] {
    return Object.entries(tableOf(table).parents)
      .flatMap(([field, parentTable]) => linkedIds(record, field).map((id) => this.nameOf(parentTable, id)))
      .filter(Boolean);
  }

  /** The record whose visibility rule decides who sees this one: the record itself, or one of its parents. */
  #visibilityRecord(
    table: TableName,
    record: object & { id: string },
  ): { table: TableName; id: string } | undefined {
    const { parents } = tableOf(table);
    if (hasVisibilityRule(table)) return { table, id: record.id };
    for (const [field, parentTable] of Object.entries(parents)) {
      const [id = ""] = linkedIds(record, field);
      const parent = this.store.readOne(parentTable, this.id, id, undefined, "including deleted");
      const visibilityRecord = parent && this.#visibilityRecord(parentTable, parent);
      if (visibilityRecord) return visibilityRecord;
    }
    return undefined;
  }
}

/**
 * A firm without checks of the caller's rights. `write()`, `softDelete()` and `deletePermanently()` add no log entries.
 */
export class UnrestrictedFirm extends Firm {
  /** The same firm, limited to the records that `access` allows. */
  withAccess(access: RecordAccess, dependencies?: ReadDependencies, actor = this.actor): Firm {
    return new Firm(this.store, this.id, actor, access, dependencies);
  }

  /**
   * Caches the result of `compute` until one of the tables that it has read changes. The function is the cache key, so
   * always pass the same one.
   */
  memoized<T>(compute: (firm: UnrestrictedFirm) => T): T {
    const cache = this.store.memoizedValues(this.id);
    let cached = cache.get(compute);
    if (!cached?.from.isUnchanged) {
      const from = new UnrestrictedFirm(this.store, this.id, this.actor);
      cached = { from, value: compute(from) };
      cache.set(compute, cached);
    }
    this.dependencies.include(cached.from.dependencies);
    return cached.value as T;
  }

  /** The user who added a record. Null if the server added it automatically. */
  getCreatorId(table: TableName, id: string): string | null {
    return readCreationEntry(this.store, this.id, table, id)?.creatorId ?? null;
  }

  /** The user who assigned `userId` to a task. */
  getTaskAssignerId(taskId: string, userId: string): string | null {
    return readTaskAssigner(this.store, this.id, taskId, userId);
  }

  getStaffDepartures(staffIds: readonly string[]): ReturnType<typeof readStaffDepartures> {
    return readStaffDepartures(this.store, this.id, staffIds);
  }

  /** The next free code: "CL-0012" after "CL-0011". */
  nextCode<N extends TableName>(table: N, field: keyof Where<N> & string, prefix: string): string {
    return prefix + String(this.store.nextNumber(table, this.id, field, prefix)).padStart(4, "0");
  }

  write<N extends TableName, Given extends RecordOf<N>>(
    table: N,
    record: Given & NoUnknownFields<Given, RecordOf<N>>,
  ): RecordOf<N> {
    return this.saveRecord(table, record);
  }

  /**
   * Soft-deletes a record and its children, clears the `clearedReferences` to them, and erases their encrypted texts.
   */
  softDelete<N extends TableName>(table: N, record: RecordOf<N>): void {
    this.store.joinTransaction(() => {
      this.markDependentTableChanged(table);
      const { sealed: _erased, ...others } = record as RecordOf<N> & { sealed?: string };
      this.store.write(table, this.id, others as RecordOf<N>, true);
      for (const name of tableNames) {
        const { parents, references, clearedReferences, survivesParents } = tableOf(name);
        for (const field of clearedReferences) {
          if (references[field] !== table) continue;
          for (const other of this.list(name, { [field]: record.id } as never)) {
            this.saveRecord(name, normalizeRecord(name, { ...other, [field]: null }));
          }
        }
        if (survivesParents) continue;
        for (const [field, parentTable] of Object.entries(parents)) {
          if (parentTable !== table) continue;
          for (const child of this.list(name, { [field]: record.id } as never)) this.softDelete(name, child);
        }
      }
    });
  }

  deletePermanently(table: TableName, id: string): void {
    this.store.deletePermanently(table, this.id, id);
  }
}
