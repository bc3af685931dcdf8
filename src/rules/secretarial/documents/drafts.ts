import type { RulesContext } from "@/rules/secretarial/common/model";
import { str } from "@/rules/secretarial/common/textAndNumbers";
import { boardNow } from "@/rules/secretarial/registers/directorsNow";
import type { DocBlock } from "./blocks";
import { signersNow } from "./signing";

/** What was filled in, by field. */
export type DraftValues = Record<string, string | undefined>;

export interface DraftField {
  /** The key of its value. */
  k: string;
  /** The label. */
  l: string;
  t: "text" | "textarea" | "date" | "time" | "select";
  /** What a "select" offers. */
  o?: readonly string[] | ((values: DraftValues, ctx: RulesContext) => readonly string[]);
  /** It offers people instead: who may sign, or the board. */
  dir?: "sign" | "dir";
  /** Somebody else may be chosen as well. */
  other?: boolean;
  show?: (values: DraftValues) => boolean;
  /** It is filled in by itself. */
  ro?: boolean;
  /** A label that depends on what was filled in. */
  lab?: (values: DraftValues) => string;
  /** Suggestions for what is typed. */
  list?: (ctx: RulesContext) => readonly string[];
  hint?: string;
  /** Identity numbers are set in a fixed width. */
  mono?: boolean;
  /** It takes both columns of the form. */
  wide?: boolean;
}
/** A heading between fields. */
export interface DraftSection {
  sec: string;
}

/** A document that is drafted in a form. */
export interface DraftDef {
  k: string;
  title: string;
  fields: readonly (DraftField | DraftSection)[];
  /** The fields without which it can't be saved. */
  need: (values: DraftValues) => readonly string[];
  /** What else is amiss, or nothing. */
  check?: (values: DraftValues) => string;
  init: (ctx: RulesContext) => DraftValues;
  /** Fills in what follows from the field that was changed. */
  auto: (values: DraftValues, changed: string, ctx: RulesContext) => void;
  blocks: (values: DraftValues, ctx: RulesContext) => DocBlock[];
  /** The field whose date the letterhead goes by. */
  dateKey?: string;
  /** The document's part of the file's name. */
  file: (values: DraftValues) => string;
}

export const OTHER_PERSON = "Other person (not a director)";

export const isField = (entry: DraftField | DraftSection): entry is DraftField => "k" in entry;

/** What a select offers. */
export function draftOptions(
  { o = [], dir, other }: DraftField,
  values: DraftValues,
  ctx: RulesContext,
): string[] {
  if (!dir) return [...(typeof o === "function" ? o(values, ctx) : o)];
  const people = dir === "sign" ? signersNow(ctx) : boardNow(ctx);
  const names = people.map(({ name }) => str(name)).filter(Boolean);
  return [...new Set(names), ...(other ? [OTHER_PERSON] : [])];
}

/** The values after one was changed, with all that follows from it. */
export function setDraftValue(
  def: DraftDef,
  before: DraftValues,
  changed: string,
  value: string,
  ctx: RulesContext,
): DraftValues {
  const values = { ...before, [changed]: value };
  def.auto(values, changed, ctx);
  for (const field of def.fields.filter(isField)) {
    if (field.t !== "select" || typeof field.o !== "function") continue;
    const options = draftOptions(field, values, ctx);
    // What was chosen may not be offered any more.
    if (values[field.k] && !options.includes(values[field.k]!)) values[field.k] = options[0] ?? "";
  }
  return values;
}

/** What the registers say for a draft: what it begins with, and the particulars of the people who were chosen. */
export function valuesFromRegisters(def: DraftDef, values: DraftValues, ctx: RulesContext): DraftValues {
  const said = def.init(ctx);
  for (const { k, dir } of def.fields.filter(isField)) {
    if (!dir || !values[k]) continue;
    said[k] = values[k];
    def.auto(said, k, ctx);
  }
  return said;
}

/** The values after the registers have changed: what was taken over from them, and not typed, follows. */
export const updateFromRegisters = (
  values: DraftValues,
  before: DraftValues,
  now: DraftValues,
): DraftValues => ({
  ...values,
  ...Object.fromEntries(Object.entries(now).filter(([key]) => values[key] === before[key])),
});

/** The fields that are empty and mustn't be. */
export const missingFields = ({ need }: DraftDef, values: DraftValues): string[] =>
  need(values).filter((key) => !str(values[key]));

/** What keeps a draft from being saved: the labels of the fields that are missing, or else what is amiss. */
export function draftProblems(def: DraftDef, values: DraftValues): string[] {
  const missing = missingFields(def, values);
  if (missing.length) {
    // Without the explanation in brackets at its end.
    const labels = new Map(def.fields.filter(isField).map(({ k, l }) => [k, l.replace(/ \(.*\)$/, "")]));
    return missing.map((key) => labels.get(key) ?? key);
  }
  const problem = def.check?.(values);
  return problem ? [problem] : [];
}
