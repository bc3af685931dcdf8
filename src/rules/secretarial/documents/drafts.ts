import type { RulesContext } from "@/rules/secretarial/common/model";
import { str } from "@/rules/secretarial/common/textAndNumbers";
import { boardNow } from "@/rules/secretarial/registers/directorsNow";
import type { DocBlock } from "./blocks";
import { signersNow } from "./signing";

/** The values of a draft's form, by the fields' keys. */
export type DraftValues = Record<string, string | undefined>;

export interface DraftField {
  /** The key of the value. */
  k: string;
  /** The label. */
  l: string;
  t: "text" | "textarea" | "date" | "time" | "select";
  /** The options of a "select". */
  o?: readonly string[] | ((values: DraftValues, ctx: RulesContext) => readonly string[]);
  /** "sign" offers the people who can sign documents instead of fixed options, "dir" offers the directors. */
  dir?: "sign" | "dir";
  /** Whether the options include `OTHER_PERSON`. */
  other?: boolean;
  /** Whether the field is visible. Without this function, it always is. */
  show?: (values: DraftValues) => boolean;
  /** Whether the field is read-only, because its value follows from other fields. */
  ro?: boolean;
  /** Returns the label, if it depends on other fields. */
  lab?: (values: DraftValues) => string;
  /** The suggestions below a text field. */
  list?: (ctx: RulesContext) => readonly string[];
  hint?: string;
  /** Whether the value is shown in a monospaced font, like all identity numbers. */
  mono?: boolean;
  /** Whether the field takes both columns of the form. */
  wide?: boolean;
}
/** A heading between fields. */
export interface DraftSection {
  sec: string;
}

/** A document that users write by filling in a form, such as a resolution. */
export interface DraftDef {
  /** The unique key of the document. */
  k: string;
  title: string;
  fields: readonly (DraftField | DraftSection)[];
  /** Returns the keys of the required fields. */
  need: (values: DraftValues) => readonly string[];
  /** Returns a message about another problem, or an empty text. */
  check?: (values: DraftValues) => string;
  /** Returns the values of a new draft. */
  init: (ctx: RulesContext) => DraftValues;
  /** Changes the values that follow from the field `changed`. */
  auto: (values: DraftValues, changed: string, ctx: RulesContext) => void;
  /** Returns the contents of the document. */
  blocks: (values: DraftValues, ctx: RulesContext) => DocBlock[];
  /** The key of the field whose date selects the letterhead's name and address. Without it, "mDate" is used. */
  dateKey?: string;
  /** Returns the name of the file, without the company's name and the extension. */
  file: (values: DraftValues) => string;
}

export const OTHER_PERSON = "Other person (not a director)";

export const isField = (entry: DraftField | DraftSection): entry is DraftField => "k" in entry;

/** Returns the options of a select field. */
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

/** Returns the values after the user has changed one, together with the values that follow from it. */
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
    // If the selected option isn't available any more, the first one is selected.
    if (values[field.k] && !options.includes(values[field.k]!)) values[field.k] = options[0] ?? "";
  }
  return values;
}

/** Returns the values that a draft takes from the registers, such as the details of the selected people. */
export function valuesFromRegisters(def: DraftDef, values: DraftValues, ctx: RulesContext): DraftValues {
  const registerValues = def.init(ctx);
  for (const { k, dir } of def.fields.filter(isField)) {
    if (!dir || !values[k]) continue;
    registerValues[k] = values[k];
    def.auto(registerValues, k, ctx);
  }
  return registerValues;
}

/**
 * Updates a draft after a change in the registers. `previous` and `current` are the results of `valuesFromRegisters`
 * before and after the change. Values that the user has typed stay.
 */
export const updateFromRegisters = (
  values: DraftValues,
  previous: DraftValues,
  current: DraftValues,
): DraftValues => ({
  ...values,
  ...Object.fromEntries(Object.entries(current).filter(([key]) => values[key] === previous[key])),
});

/** Returns the keys of the required fields that are empty. */
export const missingFields = ({ need }: DraftDef, values: DraftValues): string[] =>
  need(values).filter((key) => !str(values[key]));

/** Returns the labels of the required fields that are empty, or else the message about another problem. */
export function draftProblems(def: DraftDef, values: DraftValues): string[] {
  const missing = missingFields(def, values);
  if (missing.length) {
    // Removes explanations from the labels, such as " (a director or the Company Secretary)".
    const labels = new Map(def.fields.filter(isField).map(({ k, l }) => [k, l.replace(/ \(.*\)$/, "")]));
    return missing.map((key) => labels.get(key) ?? key);
  }
  const problem = def.check?.(values);
  return problem ? [problem] : [];
}
