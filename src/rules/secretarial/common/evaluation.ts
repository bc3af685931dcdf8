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

/** Returns a select's options. An entry's value that isn't an option any more comes first. */
export function optionsOf(field: RegisterField, entry: RegisterEntry, ctx: RulesContext): readonly string[] {
  if (field.t === "yesno") return ["Yes", "No"];
  const options = (typeof field.o === "function" ? field.o(entry, ctx) : field.o) ?? [];
  const current = str(entry[field.k]);
  return !current || options.includes(current) ? options : [current, ...options];
}

/** Counts an entry's required documents (`total`), and those of them that have a file (`have`). */
export function docStats(def: RegisterDef, entry: RegisterEntry, ctx: RulesContext, files: SlotCounts) {
  const required = def.docs.filter((slot) => !slot.opt && visible(slot, entry, ctx));
  return { have: required.filter(({ k }) => files[k] > 0).length, total: required.length };
}

const cachedChecks = memoizeByContext(() => new WeakMap<RegisterEntry, readonly RegisterCheck[]>());

/** Returns the findings of the register's checks. Cached, because several screens need the findings of all entries. */
export function checksFor(
  def: RegisterDef,
  entry: RegisterEntry,
  ctx: RulesContext,
): readonly RegisterCheck[] {
  const cache = cachedChecks(ctx);
  const checks = cache.get(entry) ?? def.checks?.(entry, ctx) ?? [];
  cache.set(entry, checks);
  return checks;
}

/** Returns the columns of a register's table. A field with a condition is only a column if a row has a value for it. */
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

/** Returns a function that formats a field's value as the register's table shows it. */
export const fieldValueFormatter = (fields: readonly RegisterField[]) => (value: unknown, key: string) => {
  const field = fields.find(({ k }) => k === key);
  return field ? cellText(field, { [key]: value }) : value;
};

const collator = new Intl.Collator();

export function sortEntries(def: RegisterDef, entries: readonly RegisterEntry[]): readonly RegisterEntry[] {
  const { sort } = def;
  return sort ? entries.toSorted((a, b) => collator.compare(str(a[sort]), str(b[sort]))) : entries;
}

/** Returns the deadlines of an entry, with their state on the date `onDate`. */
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

/** Returns the most urgent finding about an entry on the date `onDate`: a deadline, a check or a missing document. */
export function rowStatus(
  def: RegisterDef,
  entry: RegisterEntry,
  ctx: RulesContext,
  files: SlotCounts,
  onDate: string,
): RowStatus {
  const dues = duesFor(def, entry, ctx, onDate);
  const checks = checksFor(def, entry, ctx);
  const countFindings = (level: RegisterCheck["lv"]) => checks.filter(({ lv }) => lv === level).length;
  const firstDue = (state: DueItem["state"]) => dues.find((due) => due.state === state);

  const overdue = dues.filter(({ state }) => state === "overdue").map(({ form }) => form);
  if (overdue.length) return { tone: "bad", text: `${overdue.join(", ")} overdue` };
  const issues = countFindings("bad");
  if (issues) return { tone: "bad", text: pluralize(issues, "issue") };
  const soon = firstDue("soon");
  if (soon) return { tone: "warn", text: `${soon.form} due ${fmtD(soon.due)}` };
  const warnings = countFindings("warn");
  if (warnings) return { tone: "warn", text: `${pluralize(warnings, "check")} to review` };
  const { have, total } = docStats(def, entry, ctx, files);
  if (have < total) return { tone: "warn", text: `${pluralize(total - have, "doc")} missing` };
  const open = firstDue("open");
  if (open) return { tone: "mute", text: `${open.form} by ${fmtD(open.due)}` };
  return { tone: "ok", text: "Complete" };
}

function fieldProblem(field: RegisterField, value: string): string | undefined {
  if (field.max && value.length > field.max) return `${field.l} can be at most ${field.max} characters.`;
  if (field.pattern && !field.pattern.test(value)) return field.title ?? `Enter a valid ${field.l}.`;
  if ((field.t === "number" || field.t === "money") && !Number.isFinite(readNumber(value))) {
    return `${field.l} must be a number.`;
  }
  if (field.t === "date" && !isDate(value)) return `${field.l} must be a date.`;
}

/** Returns the first problem that prevents saving an entry. */
export function validateEntry(
  def: RegisterDef,
  entry: RegisterEntry,
  ctx: RulesContext,
): EntryProblem | undefined {
  for (const field of visibleFields(def, entry, ctx)) {
    const value = str(entry[field.k]);
    const message = value && fieldProblem(field, value);
    if (message) return { field: field.k, message };
  }
  return def.validate?.(entry, ctx);
}

/**
 * Returns the values of a draft that are saved: without empty values and those of hidden fields. Values without a field
 * stay, because old backups contain some that the rules read.
 */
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

export interface AutofilledDraft {
  draft: RegisterEntry;
  /** The keys of the values that were filled in automatically, and that the user hasn't changed since. */
  auto: ReadonlySet<string>;
}

/** Fills in the values that follow from a change of the field `changedKey`. `typed` means that the user changed it. */
export function runAutofill(
  def: RegisterDef,
  values: RegisterEntry,
  changedKey: string,
  options: { ctx: RulesContext; isNew: boolean; auto: ReadonlySet<string>; typed: boolean },
): AutofilledDraft {
  const { ctx, isNew } = options;
  const draft = { ...values };
  const auto = new Set(options.auto);
  if (options.typed) auto.delete(changedKey);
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
  def.autofill?.(draft, changedKey, { ctx, isNew, auto, put, clear, follow });
  // A field that the user has just emptied stays empty, so that they can type a new value.
  if (options.typed && !str0(values[changedKey])) clear(changedKey);
  return { draft, auto };
}

/** Returns the draft of a new entry, with its default values. */
export const createEntryDraft = (def: RegisterDef, ctx: RulesContext): AutofilledDraft =>
  runAutofill(def, {}, "*", { ctx, isNew: true, auto: new Set(), typed: false });

/**
 * Applies all values that the user has typed into an entry (in the order of typing), and fills in what follows from
 * them. Callers pass the entry from before the typing each time. So nothing remains of values that followed from a
 * typing error, once the user has corrected it.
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
    // Nothing follows from a value that the user has changed back to the original one.
    const steps = isAsBefore ? { ...def, autofill: undefined } : def;
    const draft = { ...filled.draft, [key]: value };
    filled = runAutofill(steps, draft, key, { ctx, isNew, auto: filled.auto, typed: true });
  }
  return filled;
}
