import { str } from "@/rules/secretarial/common/textAndNumbers";

/** The formatting of a piece of text: bold, italic and underlined. */
export interface Marks {
  b?: boolean;
  i?: boolean;
  u?: boolean;
  /** Whether the text is a placeholder for a value that isn't filled in yet, such as "[Name]". */
  ph?: boolean;
}
/** A piece of text with the same formatting. */
export type Run = readonly [text: string, marks?: Marks];

interface ParagraphStyle {
  /** Without a value, the text is justified. */
  align?: "left" | "center" | "justify";
  /** Whether there is a line below the paragraph. */
  border?: boolean;
  bullet?: boolean;
}
export interface ParagraphBlock extends ParagraphStyle {
  kind: "p";
  /** Empty for a blank line. */
  runs: readonly Run[];
}

export interface TableBlock {
  kind: "table";
  /** The columns' headings, widths in per cent and alignment: "r" for right, "c" for centred, otherwise left. */
  cols: readonly { h: string; w: number; a?: "r" | "c" }[];
  rows: readonly (readonly string[])[];
  /** The row of totals. */
  foot?: readonly string[];
}

/** A part of a document. The preview, the PDF file and the Word file are all created from the same blocks. */
export type DocBlock = ParagraphBlock | TableBlock;

/** Creates a paragraph. */
export const P = (runs: readonly Run[], style: ParagraphStyle = {}): ParagraphBlock => ({
  kind: "p",
  runs,
  ...style,
});
/** Creates a blank line. */
export const E = (): ParagraphBlock => P([]);
/** Bold. */
export const B: Marks = { b: true };

/** Returns a value as text or, if it is empty, a placeholder with its label, such as "[Name]". */
export function ph(value: unknown, label: string, marks: Marks = {}): Run {
  const text = str(value);
  return text ? [text, marks] : [`[${label}]`, { ...marks, ph: true }];
}

/**
 * Returns the index of the last block with content before the signature, which consists of the centred lines at a
 * document's end. The signature must be on the same page as the end of this block: alone on a page, it could be
 * attached to any text.
 */
export function lastBlockBeforeSignature(
  blocks: readonly { kind: string; align?: string; runs?: readonly unknown[] }[],
): number {
  const signatureStart = blocks.findLastIndex(({ align }) => align !== "center") + 1;
  return blocks.findLastIndex(({ runs }, index) => index < signatureStart && (!runs || runs.length > 0));
}

export const upper = (text: unknown): string => str(text).toUpperCase();

/** A new line in a typed text. Text from Word can contain a vertical tab instead of a line feed. */
export const LINE_BREAK = /[\n\v]/;

/** Puts an address on one line: "12 MG Road, Pune". */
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

/** Formats a date as "5 April 2025". Returns an empty text for anything else. */
export function longD(date: unknown): string {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(str(date)) ?? [];
  const name = FULLMON[Number(month) - 1];
  return name ? `${Number(day)} ${name} ${year}` : "";
}

/** The day of the week, such as "Friday". */
export const dayOf = (date: unknown): string =>
  longD(date) && (DAYS[new Date(`${str(date)}T00:00:00Z`).getUTCDay()] ?? "");

/** Formats the time "09:30" as "9:30 AM". */
export function fmtT(time: unknown): string {
  const [, hour, minutes] = /^(\d{1,2}):(\d{2})/.exec(str(time)) ?? [];
  return hour ? `${Number(hour) % 12 || 12}:${minutes} ${Number(hour) < 12 ? "AM" : "PM"}` : "";
}
