import { randomUUID } from "node:crypto";
import { isDeepStrictEqual } from "node:util";
import { Files } from "./files";
import { kept } from "./kept";
import { entityOf, hasLeft, type LogQuery, readCreation, readEntries, readGiver, writeEntry } from "./log";
import { cursorAfter, type Page, type PageQuery, readCursor } from "./pages";
import { Reading } from "./reading";
import { Refusal } from "./refusal";
import { belonging, type Condition, EVERYTHING, type People, type Reach, shownTo } from "./sight";
import type { Store, Value } from "./store";
import {
  isSighted,
  type Loose,
  type New,
  type NoneUndefined,
  type NoOthers,
  type RecordOf,
  sightedTables,
  type TableName,
  tableNames,
  tableOf,
  type Where,
} from "./tables";
import { type Happening, nameOf, nounOf, partlySeen, sentenceOf } from "./wording";

/** Who does something, and when. */
export interface Actor {
  /** Null for what the server does of its own accord. */
  id: string | null;
  now: () => string;
}

/** What the log says of a change, where the usual sentence doesn't tell it. */
interface Told {
  /** What happened: "statusChanged". */
  happened?: string;
  /** After who did it: "moved the task GSTR-3B to Completed". */
  summary?: string;
  metadata?: unknown;
}

const wordsIn = (typed = "") => typed.split(/\s+/).filter(Boolean);
const versionOf = (record: object | undefined) => (record as { version?: number } | undefined)?.version;
/** The ids in a field that names one record, several or none. */
const idsIn = (record: object | undefined, field: string): string[] => {
  const value = record?.[field as never] as string | string[] | null | undefined;
  return value ? [value].flat() : [];
};

/**
 * One firm's records and files, with the log of who changed what. A handler gets it narrowed to what the caller may
 * see, and it changes only what the asked right covers.
 */
export class Firm {
  constructor(
    protected readonly store: Store,
    readonly id: string,
    protected readonly actor: Actor,
    private readonly reach: Reach = EVERYTHING,
    /** What has been read so far, so that a finished answer can be kept until it changes. */
    readonly reading = new Reading(),
  ) {}

  /** Who wants something of it: the firm itself, where nobody asks. */
  get askerId(): string {
    return this.actor.id ?? this.id;
  }

  /** They tell nobody when they change. */
  get files(): Files {
    this.reading.isPassing = true;
    return new Files(this.store, this.id);
  }

  /** Whether all that was read is still as it was. */
  get isUnchanged(): boolean {
    for (const [table, version] of this.reading.tables) {
      if (this.store.version(this.id, table) !== version) return false;
    }
    return true;
  }

  /** All of it, whoever asks: for codes, numbers and what the server does by itself. */
  get whole(): WholeFirm {
    return new WholeFirm(this.store, this.id, this.actor, EVERYTHING, this.reading);
  }

  /** What the caller sees of a table, as a text: two for whom it is the same see the same records. */
  sightOf(table: TableName): string {
    const people = this.reach.sees(table);
    return people === "all" ? people : [...people].join(" ");
  }

  /** Whose records of a table the caller sees: for lists that also speak of people who have none. */
  peopleSeen(table: TableName): People {
    this.#see(table);
    if (this.reach !== EVERYTHING) this.reading.facets.add(table);
    return this.reach.sees(table);
  }

  get<N extends TableName>(table: N, id: string): RecordOf<N> | undefined {
    return this.store.readOne(table, this.id, id, this.#seen(table));
  }

  /** The record, or a refusal that says why it isn't there for the caller. */
  need<N extends TableName>(table: N, id: string): RecordOf<N> {
    const record = this.get(table, id);
    if (record) return record;
    const isHidden = this.store.readOne(table, this.id, id) !== undefined;
    throw new Refusal(
      "not_found",
      isHidden
        ? `This ${nounOf(table)} isn't among those that you may see.`
        : `This ${nounOf(table)} doesn't exist any more.`,
    );
  }

  /** Makes ready what is listed as a whole, while others have their turn. */
  async readAhead(table: TableName): Promise<void> {
    await this.store.readAhead(table, this.id);
  }

  /** With `between`, only those from the first to the last of two places in the table's order: from day to day. */
  list<N extends TableName>(
    table: N,
    where: Where<N> = {} as Where<N>,
    between?: readonly [first: Value, last: Value],
  ): RecordOf<N>[] {
    const { of } = tableOf(table);
    // Under one record lie few: a client's contacts.
    const isUnderOne = Object.keys(of).some((field) => typeof where[field as keyof Where<N>] === "string");
    const among = this.#shown(table, isUnderOne ? "each" : "together");
    return this.store.read(table, this.id, where, { among, between });
  }

  find<N extends TableName>(table: N, where: Where<N>): RecordOf<N> | undefined {
    return this.store.read(table, this.id, where, { among: this.#shown(table), limit: 1 })[0];
  }

  /** All that hold each word of a typed text in a field that their table is searched by. */
  search<N extends TableName>(
    table: N,
    typed: string | undefined,
    where: Where<N> = {} as Where<N>,
  ): RecordOf<N>[] {
    const among = this.#shown(table, "together");
    return this.store.read(table, this.id, where, { among, words: wordsIn(typed) });
  }

  /** One page in the table's order. The cursor is the last record's place, so it holds while others come and go. */
  page<N extends TableName>(
    table: N,
    { limit, cursor, q }: PageQuery,
    where: Where<N> = {} as Where<N>,
  ): Page<RecordOf<N>> {
    const found = this.store.read(table, this.id, where, {
      among: this.#shown(table, "together"),
      after: cursor ? readCursor(cursor) : undefined,
      limit: limit + 1,
      words: wordsIn(q),
    });
    const items = found.slice(0, limit);
    const hasMore = found.length > limit;
    const last = items.at(-1);
    return { items, hasMore, cursor: hasMore && last ? cursorAfter(table, last) : null };
  }

  /** Ids with the names that others show for them: everybody sees what something is called that he sees. */
  names(table: TableName): ReadonlyMap<string, string> {
    this.#show(table);
    return this.store.names(table, this.id);
  }

  /** What one record is called, also once it is deleted. Cheaper than all the names, when these aren't needed. */
  nameOf(table: TableName, id: string): string {
    return nameOf(table, this.recall(table, id));
  }

  /** One record as others show it, also once it is deleted. */
  recall<N extends TableName>(table: N, id: string): RecordOf<N> | undefined {
    this.#show(table);
    return this.store.readOne(table, this.id, id, undefined, "deleted too");
  }

  /** Ids with what else others show of them: a client's code, a service's category. */
  details<N extends TableName, F extends keyof RecordOf<N> & string>(
    table: N,
    ...fields: F[]
  ): ReadonlyMap<string, Pick<RecordOf<N>, F>> {
    this.#show(table);
    return this.store.details(table, this.id, fields);
  }

  /** The same of some records alone: cheaper where the table grows with the years. */
  detailsOf<N extends TableName, F extends keyof RecordOf<N> & string>(
    table: N,
    where: Where<N>,
    ...fields: F[]
  ): ReadonlyMap<string, Pick<RecordOf<N>, F>> {
    this.#show(table);
    return this.store.detailsOf(table, this.id, where, fields);
  }

  /** What `origin` names already, the new record may name as well, though it was deleted since. */
  add<N extends TableName, Given extends New<N>>(
    table: N,
    fields: Given & NoOthers<Given, New<N>>,
    told: Told = {},
    origin?: object,
  ): RecordOf<N> {
    const record = kept(table, {
      ...this.#times(table, "createdAt", "updatedAt"),
      id: randomUUID(),
      ...fields,
    });
    return this.together(() => {
      this.#checkLinks(table, record, origin);
      this.#checkUnique(table, record);
      const added = this.put(table, record);
      this.#tell("created", table, added, told);
      return added;
    });
  }

  /**
   * Changes the fields that are named: null empties one, undefined leaves it as it is. An update that changes nothing
   * leaves no trace.
   */
  edit<N extends TableName, Given extends Partial<Loose<RecordOf<N>>>>(
    table: N,
    id: string,
    changes: Given & NoOthers<Given, RecordOf<N>> & NoneUndefined<Given>,
    told: Told = {},
  ): RecordOf<N> {
    return this.together(() => {
      const before = this.needCovered(table, id);
      this.#checkVersion(table, before, changes);
      const named = Object.entries(changes).filter(([, value]) => value !== undefined);
      const changed = kept(table, { ...before, ...Object.fromEntries(named), id: before.id });
      if (isDeepStrictEqual(changed, before)) return before;
      this.#checkLinks(table, changed, before);
      this.#checkUnique(table, changed, before);
      const record = this.put(table, { ...changed, ...this.#times(table, "updatedAt") });
      this.#tell("updated", table, record, told);
      return record;
    });
  }

  /**
   * Takes a record out of all lists, with what lies under it. What refers to it still shows its name, and the firm's
   * books stay.
   */
  remove<N extends TableName>(table: N, id: string, told: Told = {}): RecordOf<N> {
    return this.store.within(() => {
      const record = this.needCovered(table, id);
      this.whole.hide(table, record);
      this.#tell("deleted", table, record, told);
      return record;
    });
  }

  /** Says in the log what happened to a record. */
  log<N extends TableName>(
    table: N,
    record: RecordOf<N>,
    told: Required<Pick<Told, "happened" | "summary">> & Told,
  ): void {
    if (!tableOf(table).noun) return;
    const { happened, ...entry } = told;
    const action = `${entityOf(table)}.${happened}`;
    writeEntry(this.store, this.id, this.actor, {
      ...entry,
      action,
      entityId: record.id,
      about: this.#seenBy(table, record),
    });
  }

  /** What the log holds for whoever asks. It tells nobody when it grows. */
  entries(query: LogQuery): ReturnType<typeof readEntries> {
    this.reading.isPassing = true;
    const seen = sightedTables.flatMap((name) => {
      const condition = this.#seen(name, "together");
      return condition ? [[name, condition] as const] : [];
    });
    return readEntries(this.store, this.id, this.actor.id, query, new Map(seen));
  }

  together<T>(run: () => T): T {
    return this.store.together(run);
  }

  /** Writes a record. Where its table counts versions it is the next one, whoever changes it. */
  protected put<N extends TableName>(table: N, record: RecordOf<N>): RecordOf<N> {
    let next = record;
    if (tableOf(table).version) {
      const before = this.store.readOne(table, this.id, record.id, undefined, "deleted too");
      next = { ...record, version: (versionOf(before) ?? 0) + 1 };
    }
    this.touchShown(table, next);
    this.store.write(table, this.id, next);
    return next;
  }

  /** Says so where others speak of what has changed in a record, or come to or from it. */
  protected touchShown(table: TableName, next?: object & { id: string }): void {
    const { shownIn } = tableOf(table);
    if (!shownIn) return;
    const before = next && this.store.readOne(table, this.id, next.id);
    const isAlike = (field: string) => isDeepStrictEqual(before?.[field as never], next?.[field as never]);
    if (!before || !shownIn.fields.every(isAlike)) this.store.touch(shownIn.table as TableName, this.id);
  }

  /** Refuses what was typed over an older version: it would undo what somebody else has changed since. */
  #checkVersion(table: TableName, before: object, changes: object): void {
    const version = versionOf(changes);
    if (!tableOf(table).version || version === undefined || version === versionOf(before)) return;
    const message = `This ${nounOf(table)} was changed by someone else. Check it and save again.`;
    throw new Refusal("conflict", message, { fieldErrors: { madeOf: [message] } });
  }

  /** This moment, for the fields that the table's records have for it. */
  #times(table: TableName, ...names: string[]): Record<string, string> {
    const { fields } = tableOf(table);
    return Object.fromEntries(names.filter((name) => name in fields).map((name) => [name, this.actor.now()]));
  }

  /** Remembers that a table is read, with the version that it has before. */
  #see(table: TableName): void {
    const { tables: read } = this.reading;
    if (!read.has(table)) read.set(table, this.store.version(this.id, table));
  }

  #show(table: TableName): void {
    this.reading.shown.add(table);
    this.#see(table);
  }

  /** What the caller sees of a table that the answer shows. */
  #shown(table: TableName, asked?: "each" | "together"): Condition | undefined {
    this.reading.shown.add(table);
    return this.#seen(table, asked);
  }

  /** What the caller sees of a table. */
  #seen(table: TableName, asked?: "each" | "together"): Condition | undefined {
    this.#see(table);
    const sees = (root: TableName) => {
      if (this.reach !== EVERYTHING) this.reading.facets.add(root);
      return this.reach.sees(root);
    };
    const { clients } = this.reach;
    const condition = clients ? shownTo(clients, table) : belonging(table, sees, asked);
    for (const other of condition?.reads ?? []) this.#see(other);
    return condition;
  }

  /** A record that the caller may change with the asked right. With `addsTo`, one under which he may put others. */
  needCovered<N extends TableName>(table: N, id: string, whose = this.reach.covers): RecordOf<N> {
    const record = this.need(table, id);
    if (this.isCovered(table, record, whose)) return record;
    const called = nameOf(table, record) || `this ${nounOf(table)}`;
    throw new Refusal("forbidden", partlySeen(table) ?? `You may see ${called}, but not change it.`);
  }

  /** Whether the asked right reaches a record that the caller sees: with what it lies under, or since he has added it. */
  isCovered(table: TableName, record: object & { id: string }, whose = this.reach.covers): boolean {
    const condition = belonging(table, whose, "each", "all");
    const isTheirs = !condition || this.store.readOne(table, this.id, record.id, condition) !== undefined;
    return isTheirs || this.#hasAdded(table, record);
  }

  /** Whose own a record is: who has added it, until he is taken off its client or task. */
  ownerOf(table: TableName, record: object & { id: string }): string | null {
    const { creatorId = null, number = 0 } = readCreation(this.store, this.id, table, record.id) ?? {};
    const above = this.#seenBy(table, record);
    return creatorId && above && hasLeft(this.store, creatorId, above.id, number) ? null : creatorId;
  }

  /**
   * Whether the caller has added a record that names nobody of the staff, or what it lies under: an invoice's follow-up.
   * What lies under nothing is the whole firm's, whoever has added it: a service, a client group.
   */
  #hasAdded(table: TableName, record: object & { id: string }): boolean {
    const { sight, of } = tableOf(table);
    if (sight || Object.keys(of).length === 0 || !this.actor.id) return false;
    if (this.ownerOf(table, record) === this.actor.id) return true;
    return Object.entries(of).some(([field, above]) =>
      idsIn(record, field).some((id) => {
        const parent = this.store.readOne(above, this.id, id, undefined, "deleted too");
        return parent && this.#hasAdded(above, parent);
      }),
    );
  }

  /** What a record newly names must be there for who names it, and what it comes to lie under must be his to add to. */
  #checkLinks<N extends TableName>(table: N, record: RecordOf<N>, before?: object): void {
    const { of, refers } = tableOf(table);
    for (const [field, other] of Object.entries({ ...refers, ...of })) {
      const known = new Set(idsIn(before, field));
      for (const id of idsIn(record, field)) {
        if (known.has(id)) continue;
        if (field in of) this.needCovered(other, id, this.reach.addsTo);
        else this.need(other, id);
      }
    }
  }

  /** Refuses what another record already has, also one that the caller doesn't see. */
  #checkUnique<N extends TableName>(table: N, record: RecordOf<N>, before?: RecordOf<N>): void {
    for (const [field, label] of Object.entries(tableOf(table).unique)) {
      const value = record[field as keyof RecordOf<N>];
      if (!value || value === before?.[field as keyof RecordOf<N>]) continue;
      const other = this.whole.find(table, { [field]: value } as never);
      if (!other || other.id === record.id) continue;
      const message = `Another ${nounOf(table)} already has the ${label} ${other[field as keyof RecordOf<N>]}.`;
      throw new Refusal("conflict", message, { fieldErrors: { [field]: [message] } });
    }
  }

  #tell<N extends TableName>(happened: Happening, table: N, record: RecordOf<N>, told: Told): void {
    // What has no noun stands in no log, and its sentence needn't be made.
    if (!tableOf(table).noun) return;
    const summary = told.summary ?? sentenceOf(happened, table, record, this.#namesAbove(table, record));
    this.log(table, record, { happened, ...told, summary });
  }

  #namesAbove(table: TableName, record: object): string[] {
    const above = Object.entries(tableOf(table).of);
    return above
      .flatMap(([field, parent]) => idsIn(record, field).map((id) => this.nameOf(parent, id)))
      .filter(Boolean);
  }

  /** The record whose sight decides who sees this one: itself, or what it lies under. */
  #seenBy(table: TableName, record: object & { id: string }): { table: TableName; id: string } | undefined {
    const { of } = tableOf(table);
    if (isSighted(table)) return { table, id: record.id };
    for (const [field, above] of Object.entries(of)) {
      const [id = ""] = idsIn(record, field);
      const parent = this.store.readOne(above, this.id, id, undefined, "deleted too");
      const seen = parent && this.#seenBy(above, parent);
      if (seen) return seen;
    }
    return undefined;
  }
}

/** A firm's records as the server itself sees and writes them, without a trace in the log. */
export class WholeFirm extends Firm {
  /** The same records as somebody sees them, who may change what `reach` covers. */
  within(reach: Reach, reading?: Reading, actor = this.actor): Firm {
    return new Firm(this.store, this.id, actor, reach, reading);
  }

  /** What follows from these records alone: worked out once, until one of the tables changes that it was read from. */
  workedOut<T>(workOut: (firm: WholeFirm) => T): T {
    const known = this.store.workedOut(this.id);
    let last = known.get(workOut);
    if (!last?.from.isUnchanged) {
      const from = new WholeFirm(this.store, this.id, this.actor);
      last = { from, value: workOut(from) };
      known.set(workOut, last);
    }
    this.reading.include(last.from.reading);
    return last.value as T;
  }

  /** Who has added a record. Null for what the server made of its own accord. */
  creatorOf(table: TableName, id: string): string | null {
    return readCreation(this.store, this.id, table, id)?.creatorId ?? null;
  }

  /** Who has put somebody on a task. */
  giverOf(taskId: string, userId: string): string | null {
    return readGiver(this.store, this.id, taskId, userId);
  }

  /** The next free code: "CL-0012" after "CL-0011". */
  nextCode<N extends TableName>(table: N, field: keyof Where<N> & string, beginning: string): string {
    return beginning + String(this.store.nextNumber(table, this.id, field, beginning)).padStart(4, "0");
  }

  write<N extends TableName, Given extends RecordOf<N>>(
    table: N,
    record: Given & NoOthers<Given, RecordOf<N>>,
  ): RecordOf<N> {
    return this.put(table, record);
  }

  /** Takes a record out of all lists, with what lies under it and the links that end with it. What it holds sealed is erased. */
  hide<N extends TableName>(table: N, record: RecordOf<N>): void {
    this.store.within(() => {
      this.touchShown(table);
      const { sealed: _erased, ...others } = record as RecordOf<N> & { sealed?: string };
      this.store.write(table, this.id, others as RecordOf<N>, true);
      for (const name of tableNames) {
        const { of, refers, unlinks, outlives } = tableOf(name);
        for (const field of unlinks) {
          if (refers[field] !== table) continue;
          for (const other of this.list(name, { [field]: record.id } as never)) {
            this.put(name, kept(name, { ...other, [field]: null }));
          }
        }
        if (outlives) continue;
        for (const [field, above] of Object.entries(of)) {
          if (above !== table) continue;
          for (const below of this.list(name, { [field]: record.id } as never)) this.hide(name, below);
        }
      }
    });
  }

  forget(table: TableName, id: string): void {
    this.store.forget(table, this.id, id);
  }
}
