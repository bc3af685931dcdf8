import { addDays, daysBetween, fmtD, isDate } from "./dates";
import { memoizeByContext } from "./memoizeByContext";
import type {
  Conditional,
  DueItem,
  EntryProblem,
  RegisterCheck,
  RegisterDef,
  RegisterEntry,
  RegisterField,
  RowStatus,
  RulesContext,
  SlotCounts,
} from "./model";
import { inr, pluralize, readNumber, str, str0 } from "./textAndNumbers";

/** Whether a field, a document or a deadline applies to the entry. */
export const visible = ({ when }: Conditional, entry: RegisterEntry, ctx: RulesContext): boolean =>
  !when || when(entry, ctx);

export const visibleFields = (def: RegisterDef, entry: RegisterEntry, ctx: RulesContext): RegisterField[] =>
  def.fields.filter((field) => visible(field, entry, ctx));

/** What a select offers: also the entry's own value when the list has it no longer. */
export function optionsOf(field: RegisterField, entry: RegisterEntry, ctx: RulesContext): readonly string[] {
  if (field.t === "yesno") return ["Yes", "No"];
  const options = (typeof field.o === "function" ? field.o(entry, ctx) : field.o) ?? [];
  const current = str(entry[field.k]);
  return !current || options.includes(current) ? options : [current, ...options];
}

/** How many of the documents that the entry must carry are there. */
export function docStats(def: RegisterDef, entry: RegisterEntry, ctx: RulesContext, files: SlotCounts) {
  const required = def.docs.filter((slot) => !slot.opt && visible(slot, entry, ctx));
  return { have: required.filter(({ k }) => files[k] > 0).length, total: required.length };
}

const checksOf = memoizeByContext(() => new WeakMap<RegisterEntry, readonly RegisterCheck[]>());

/** What the register's checks find. The lists of a company and the pages of its registers ask for the same. */
export function checksFor(
  def: RegisterDef,
  entry: RegisterEntry,
  ctx: RulesContext,
): readonly RegisterCheck[] {
  const known = checksOf(ctx);
  const checks = known.get(entry) ?? def.checks?.(entry, ctx) ?? [];
  known.set(entry, checks);
  return checks;
}

/** A column for some entries only is there when one of the rows fills it. */
export function ledgerColumns(def: RegisterDef, rows: readonly RegisterEntry[]): RegisterField[] {
  const filled = new Set<string>();
  for (const row of rows) {
    for (const key of Object.keys(row)) if (!filled.has(key) && str(row[key])) filled.add(key);
  }
  return def.fields.filter(({ col, when, k }) => col && (!when || filled.has(k)));
}

export function cellText({ k, t }: RegisterField, entry: RegisterEntry): string {
  const text = str0(entry[k]);
  if (!text) return "";
  if (t === "date") return fmtD(text);
  return t === "number" || t === "money" ? inr(text) : text;
}

/** How the values of an entry read, by the keys of their fields. */
export const fieldValueFormatter = (fields: readonly RegisterField[]) => (value: unknown, key: string) => {
  const field = fields.find(({ k }) => k === key);
  return field ? cellText(field, { [key]: value }) : value;
};

const collator = new Intl.Collator();

export function sortEntries(def: RegisterDef, entries: readonly RegisterEntry[]): readonly RegisterEntry[] {
  const { sort } = def;
  return sort ? entries.toSorted((a, b) => collator.compare(str(a[sort]), str(b[sort]))) : entries;
}

/** What the entry makes due, as it stands on a day. */
export function duesFor(
  def: RegisterDef,
  entry: RegisterEntry,
  ctx: RulesContext,
  onDate: string,
): DueItem[] {
  const dues: DueItem[] = [];
  for (const rule of def.due ?? []) {
    if (!visible(rule, entry, ctx)) continue;
    const from = rule.from && entry[rule.from];
    const due = rule.date ? rule.date(entry, ctx) : isDate(from) ? addDays(from, rule.days ?? 0) : undefined;
    if (!isDate(due)) continue;
    const doneOn = typeof rule.done === "function" ? rule.done(entry, ctx) : entry[rule.done];
    const left = daysBetween(onDate, due);
    const done = str0(doneOn);
    const state = done ? (done > due ? "late" : "done") : left < 0 ? "overdue" : left <= 15 ? "soon" : "open";
    dues.push({ form: rule.f, due, doneOn, state, left });
  }
  return dues;
}

/** What matters most about the entry on a day. */
export function rowStatus(
  def: RegisterDef,
  entry: RegisterEntry,
  ctx: RulesContext,
  files: SlotCounts,
  onDate: string,
): RowStatus {
  const dues = duesFor(def, entry, ctx, onDate);
  const checks = checksFor(def, entry, ctx);
  const found = (level: RegisterCheck["lv"]) => checks.filter(({ lv }) => lv === level).length;
  const first = (state: DueItem["state"]) => dues.find((due) => due.state === state);

  const overdue = dues.filter(({ state }) => state === "overdue").map(({ form }) => form);
  if (overdue.length) return { tone: "bad", text: `${overdue.join(", ")} overdue` };
  const issues = found("bad");
  if (issues) return { tone: "bad", text: pluralize(issues, "issue") };
  const soon = first("soon");
  if (soon) return { tone: "warn", text: `${soon.form} due ${fmtD(soon.due)}` };
  const warnings = found("warn");
  if (warnings) return { tone: "warn", text: `${pluralize(warnings, "check")} to review` };
  const { have, total } = docStats(def, entry, ctx, files);
  if (have < total) return { tone: "warn", text: `${pluralize(total - have, "doc")} missing` };
  const open = first("open");
  if (open) return { tone: "mute", text: `${open.form} by ${fmtD(open.due)}` };
  return { tone: "ok", text: "Complete" };
}

function problemWith(field: RegisterField, value: string): string | undefined {
  if (field.max && value.length > field.max) return `${field.l} can be at most ${field.max} characters.`;
  if (field.pattern && !field.pattern.test(value)) return field.title ?? `Enter a valid ${field.l}.`;
  if ((field.t === "number" || field.t === "money") && !Number.isFinite(readNumber(value))) {
    return `${field.l} must be a number.`;
  }
  if (field.t === "date" && !isDate(value)) return `${field.l} must be a date.`;
}

/** The first thing that keeps an entry from being saved. */
export function validateEntry(
  def: RegisterDef,
  entry: RegisterEntry,
  ctx: RulesContext,
): EntryProblem | undefined {
  for (const field of visibleFields(def, entry, ctx)) {
    const value = str(entry[field.k]);
    const message = value && problemWith(field, value);
    if (message) return { field: field.k, message };
  }
  return def.validate?.(entry, ctx);
}

/** What is saved of a draft: neither empty values nor those of hidden fields. Keys that nobody knows stay. */
export function pruneHidden(
  def: RegisterDef,
  entry: RegisterEntry,
  ctx: RulesContext,
): Record<string, unknown> {
  const hidden = new Set(
    def.fields.filter((field) => !field.keepHidden && !visible(field, entry, ctx)).map(({ k }) => k),
  );
  return Object.fromEntries(
    Object.entries(entry).filter(
      ([key, value]) => key !== "id" && value !== "" && value != null && !hidden.has(key),
    ),
  );
}

/** An entry, and the keys of what was filled in by itself and not touched since. */
export interface AutofilledDraft {
  draft: RegisterEntry;
  auto: ReadonlySet<string>;
}

/** The draft after a change, with what follows from it. */
export function runAutofill(
  def: RegisterDef,
  values: RegisterEntry,
  changed: string,
  options: { ctx: RulesContext; isNew: boolean; auto: ReadonlySet<string>; typed: boolean },
): AutofilledDraft {
  const { ctx, isNew } = options;
  const draft = { ...values };
  const auto = new Set(options.auto);
  if (options.typed) auto.delete(changed);
  function put(key: string, value: unknown) {
    const text = str0(value);
    const current = str(draft[key]);
    if (!text || current === text || (current && !auto.has(key))) return;
    draft[key] = text;
    auto.add(key);
  }
  function clear(key: string) {
    if (auto.delete(key)) draft[key] = "";
  }
  const follow = (key: string, value: unknown) => (str(value) ? put(key, value) : clear(key));
  def.autofill?.(draft, changed, { ctx, isNew, auto, put, clear, follow });
  // Whoever empties a field goes on typing in it.
  if (options.typed && !str0(values[changed])) clear(changed);
  return { draft, auto };
}

/** A new entry, as it opens. */
export const createEntryDraft = (def: RegisterDef, ctx: RulesContext): AutofilledDraft =>
  runAutofill(def, {}, "*", { ctx, isNew: true, auto: new Set(), typed: false });

/**
 * What follows from the values that somebody has typed into an entry, in the order in which he last came to each field.
 * Every step knows them all, and none what stood there on the way: a slip leaves nothing behind.
 */
export function applyTypedValues(
  def: RegisterDef,
  entry: AutofilledDraft,
  typed: RegisterEntry,
  ctx: RulesContext,
): AutofilledDraft {
  const isNew = entry.draft.id === undefined;
  const auto = new Set([...entry.auto].filter((key) => !Object.hasOwn(typed, key)));
  let filled: AutofilledDraft = { draft: { ...entry.draft, ...typed }, auto };
  for (const [key, value] of Object.entries(typed)) {
    const isAsBefore = [entry, filled].every(({ draft }) => str0(draft[key]) === str0(value));
    // Nothing follows from what is again as it was.
    const steps = isAsBefore ? { ...def, autofill: undefined } : def;
    const draft = { ...filled.draft, [key]: value };
    filled = runAutofill(steps, draft, key, { ctx, isNew, auto: filled.auto, typed: true });
  }
  return filled;
}
