import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";

/** One entry of a register: its values by field key, and its record's id once it was saved. */
export interface RegisterEntry {
  id?: string;
  [key: string]: unknown;
}

/** A company's whole register book, as every rule reads it. Whoever changes something in it makes a new one. */
export interface RulesContext {
  /** The company's own values: name, CIN, kind and date of incorporation stand beside those of its form. */
  company: Readonly<Record<string, unknown>>;
  /** A register's entries in the order in which they were recorded: it decides ties. */
  all: (register: SecretarialRegister) => readonly RegisterEntry[];
  /** How many files lie in each slot of an entry. */
  filesFor?: (recordId: string | undefined) => SlotCounts;
  /** The firm's settings, once they are loaded. */
  lists?: Readonly<Record<string, unknown>>;
}
export type SlotCounts = Readonly<Record<string, number>>;

type Rule<T> = (entry: RegisterEntry, ctx: RulesContext) => T;

/** What applies to some entries only. */
export interface Conditional {
  when?: Rule<boolean>;
}

export interface RegisterField extends Conditional {
  /** The key of its value in the entry. */
  k: string;
  /** The label. */
  l: string;
  t: "text" | "textarea" | "number" | "money" | "date" | "select" | "yesno";
  /** What a "select" offers. */
  o?: readonly string[] | Rule<readonly string[]>;
  /** Suggestions for what is typed. */
  list?: Rule<readonly string[]>;
  /** It is a column of the register's list. */
  col?: boolean;
  hint?: string;
  /** Identity and form numbers are set in a fixed width. */
  mono?: boolean;
  /** It takes both columns of the form. */
  wide?: boolean;
  /** The heading above it. */
  section?: string;
  /** Its value is saved even while the field is hidden, since other rules read it. */
  keepHidden?: boolean;
  max?: number;
  /** What the whole value must look like, and what is said when it doesn't. */
  pattern?: RegExp;
  title?: string;
}

/** A document that an entry should carry. */
export interface DocSlot extends Conditional {
  k: string;
  l: string;
  /** It may be missing. */
  opt?: boolean;
}

/** What has to be filed or done because of an entry. */
export interface DueRule extends Conditional {
  /** The form or act. */
  f: string;
  /** Due so many days after the date in this field, unless `date` says when. */
  from?: string;
  days?: number;
  date?: Rule<string | undefined>;
  /** The field that tells when it was done, or how to find out. */
  done: string | Rule<unknown>;
}

export interface DueItem {
  form: string;
  due: string;
  doneOn: unknown;
  state: "done" | "late" | "overdue" | "soon" | "open";
  /** Days until it is due; below 0 once that has passed. */
  left: number;
}

/** A finding. It never keeps anybody from saving: "bad" is a breach, "warn" wants a look, "info" is a note. */
export interface RegisterCheck {
  lv: "bad" | "warn" | "info";
  m: string;
}

export interface RowStatus {
  tone: "bad" | "warn" | "mute" | "ok";
  text: string;
}

/** Why an entry can't be saved, and the field to mark. */
export interface EntryProblem {
  field: string;
  message: string;
}

export interface AutofillHelpers {
  ctx: RulesContext;
  /** The entry was never saved. */
  isNew: boolean;
  /** What was filled in by itself and not touched since. */
  auto: ReadonlySet<string>;
  /** Fills a field that the user hasn't filled. */
  put: (key: string, value: unknown) => void;
  /** Empties a field that was filled in by itself. */
  clear: (key: string) => void;
  /** Fills in what follows from other fields, or takes back what had followed when nothing does now. */
  follow: (key: string, value: unknown) => void;
}

export interface RegisterDef {
  key: SecretarialRegister;
  fields: readonly RegisterField[];
  docs: readonly DocSlot[];
  due?: readonly DueRule[];
  /** The field by which its list is ordered. */
  sort?: string;
  checks?: Rule<RegisterCheck[]>;
  /** The entry in one line. */
  describe?: Rule<string>;
  validate?: Rule<EntryProblem | undefined>;
  /** Called with the key of the field that was changed, and with "*" when a new entry opens. */
  autofill?: (draft: RegisterEntry, changed: string, helpers: AutofillHelpers) => void;
}
