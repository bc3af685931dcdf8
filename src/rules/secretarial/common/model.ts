import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";

/**
 * An entry of a register: its values by field key, and the id of its record. An entry that was never saved has no id.
 */
export interface RegisterEntry {
  id?: string;
  [key: string]: unknown;
}

/** The data that the rules read: all registers of one company. Each change of the data creates a new context. */
export interface RulesContext {
  /** The company's values by field key, see `COMPANY_FIELDS`. */
  company: Readonly<Record<string, unknown>>;
  /** Returns a register's entries, in the order in which they were added. */
  all: (register: SecretarialRegister) => readonly RegisterEntry[];
  /** Returns the number of an entry's files by document slot. */
  filesFor?: (recordId: string | undefined) => SlotCounts;
  /** The firm's settings, which contain its master lists. Undefined while they are loading. */
  lists?: Readonly<Record<string, unknown>>;
}
export type SlotCounts = Readonly<Record<string, number>>;

/** Derives a value from an entry and the company's other data. */
type Rule<T> = (entry: RegisterEntry, ctx: RulesContext) => T;

export interface Conditional {
  /** Whether the field, document or deadline applies to an entry. Without it, all entries have it. */
  when?: Rule<boolean>;
}

export interface RegisterField extends Conditional {
  /** The key of the field's value in the entry. */
  k: string;
  /** The label. */
  l: string;
  t: "text" | "textarea" | "number" | "money" | "date" | "select" | "yesno";
  /** The options of a "select". */
  o?: readonly string[] | Rule<readonly string[]>;
  /** Suggested values. The user can type others. */
  list?: Rule<readonly string[]>;
  /** Whether the field is a column of the register's table. */
  col?: boolean;
  hint?: string;
  /** Whether the value has a monospaced font, as identity numbers and form numbers do. */
  mono?: boolean;
  /** Whether the field spans both columns of the form. */
  wide?: boolean;
  /** A heading above the field. */
  section?: string;
  /** Whether the value is also saved while the field is hidden, because other rules read it. */
  keepHidden?: boolean;
  /** The maximum number of characters. */
  max?: number;
  pattern?: RegExp;
  /** The error message for a value that doesn't match `pattern`. */
  title?: string;
}

/** A document that belongs to an entry. */
export interface DocSlot extends Conditional {
  /** The key that the uploaded files are stored with. */
  k: string;
  /** The label. */
  l: string;
  /** Whether the document is optional. */
  opt?: boolean;
}

/** A deadline that follows from an entry. */
export interface DueRule extends Conditional {
  /** The form to file or the step to take, such as "PAS-3" or "Minutes". */
  f: string;
  /** The key of the date field from which `days` are counted. */
  from?: string;
  days?: number;
  /** Computes the due date. Replaces `from` and `days`. */
  date?: Rule<string | undefined>;
  /** The key of the field with the date on which it was done, or a function that returns this date. */
  done: string | Rule<unknown>;
}

/** A deadline of one entry. */
export interface DueItem {
  form: string;
  due: string;
  doneOn: unknown;
  state: "done" | "late" | "overdue" | "soon" | "open";
  /** Days until the due date. Negative after it. */
  left: number;
}

/**
 * A finding of a register's checks. Entries with findings can still be saved. The level `lv` is "bad" for a breach of
 * the rules, "warn" for something that the user should check, and "info" for a note. `m` is the message.
 */
export interface RegisterCheck {
  lv: "bad" | "warn" | "info";
  m: string;
}

/** The status badge of an entry in the register's table. */
export interface RowStatus {
  tone: "bad" | "warn" | "mute" | "ok";
  text: string;
}

/** The reason why an entry can't be saved, and the key of the field that shows it. */
export interface EntryProblem {
  field: string;
  message: string;
}

export interface AutofillHelpers {
  ctx: RulesContext;
  /** Whether the entry was never saved. */
  isNew: boolean;
  /** The keys of the values that were filled in automatically, and that the user hasn't changed since. */
  auto: ReadonlySet<string>;
  /** Fills in a field, unless the user has filled it. An empty value changes nothing. */
  put: (key: string, value: unknown) => void;
  /** Empties a field that was filled in automatically. */
  clear: (key: string) => void;
  /** Like `put`, but an empty value clears the field as `clear` does. */
  follow: (key: string, value: unknown) => void;
}

export interface RegisterDef {
  key: SecretarialRegister;
  fields: readonly RegisterField[];
  docs: readonly DocSlot[];
  due?: readonly DueRule[];
  /** The key of the field by which the entries are sorted. */
  sort?: string;
  checks?: Rule<RegisterCheck[]>;
  /** Describes an entry in one line. */
  describe?: Rule<string>;
  validate?: Rule<EntryProblem | undefined>;
  /**
   * Fills in values that follow from others, directly in `draft`. `changedKey` is the key of the field that the user
   * has changed, or "*" when a new entry is opened.
   */
  autofill?: (draft: RegisterEntry, changedKey: string, helpers: AutofillHelpers) => void;
}
