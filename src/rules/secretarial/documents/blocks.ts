import { str } from "@/rules/secretarial/common/textAndNumbers";

/** What the texts of a document look like. */
export interface Marks {
  /** Bold. */
  b?: boolean;
  i?: boolean;
  u?: boolean;
  /** A placeholder: the name of a value that is still to be filled in, in brackets. */
  ph?: boolean;
}
export type Run = readonly [text: string, marks?: Marks];

interface ParagraphLook {
  /** Justified without it. */
  align?: "left" | "center" | "justify";
  /** A rule below. */
  border?: boolean;
  bullet?: boolean;
}
export interface ParagraphBlock extends ParagraphLook {
  kind: "p";
  /** None for a blank line. */
  runs: readonly Run[];
}

export interface TableBlock {
  kind: "table";
  /** Headers, widths in per cent and alignment: "r" right, "c" centred, else left. */
  cols: readonly { h: string; w: number; a?: "r" | "c" }[];
  rows: readonly (readonly string[])[];
  /** The row of totals. */
  foot?: readonly string[];
}

/** What documents are made of, whether they are shown, printed or written as Word files. */
export type DocBlock = ParagraphBlock | TableBlock;

export const P = (runs: readonly Run[], look: ParagraphLook = {}): ParagraphBlock => ({
  kind: "p",
  runs,
  ...look,
});
/** A blank line. */
export const E = (): ParagraphBlock => P([]);
export const B: Marks = { b: true };

/** A value, or its name in brackets while there is none. */
export function ph(value: unknown, label: string, marks: Marks = {}): Run {
  const text = str(value);
  return text ? [text, marks] : [`[${label}]`, { ...marks, ph: true }];
}

/**
 * The last block that says something before the signature, which begins with the centred lines at a document's end. Alone
 * on a page a signature could be attached to any text: what follows that block isn't torn, and takes its end along.
 */
export function lastBlockBeforeSignature(
  blocks: readonly { kind: string; align?: string; runs?: readonly unknown[] }[],
): number {
  const signature = blocks.findLastIndex(({ align }) => align !== "center") + 1;
  return blocks.findLastIndex(({ runs }, index) => index < signature && (!runs || runs.length > 0));
}

export const upper = (text: unknown): string => str(text).toUpperCase();

/** Where a typed text has a new line; what is pasted from Word has its own sign for one. */
export const LINE_BREAK = /[\n\v]/;

/** An address that was typed on several lines, on one. */
export const oneLine = (text: unknown): string =>
  str(text).split(LINE_BREAK).map(str).filter(Boolean).join("\n").replace(/,?\n/g, ", ");

const FULLMON = [
  "January",
  "February",
  "March",
  "April",
  "May",
  "June",
  "July",
  "August",
  "September",
  "October",
  "November",
  "December",
];
const DAYS = ["Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"];

/** "5 April 2025"; nothing for what is no date. */
export function longD(date: unknown): string {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(str(date)) ?? [];
  const name = FULLMON[Number(month) - 1];
  return name ? `${Number(day)} ${name} ${year}` : "";
}

/** The day of the week. */
export const dayOf = (date: unknown): string =>
  longD(date) && (DAYS[new Date(`${str(date)}T00:00:00Z`).getUTCDay()] ?? "");

/** "9:30 AM" of "09:30". */
export function fmtT(time: unknown): string {
  const [, hour, minutes] = /^(\d{1,2}):(\d{2})/.exec(str(time)) ?? [];
  return hour ? `${Number(hour) % 12 || 12}:${minutes} ${Number(hour) < 12 ? "AM" : "PM"}` : "";
}
