/** A stored value as text, as it stands. Backups hold anything: what is no value of a field counts as none. */
export const str0 = (value: unknown): string =>
  value == null || typeof value === "object" || typeof value === "function" ? "" : String(value);

export const str = (value: unknown): string => str0(value).trim();

/** The number that a text reads as, commas aside: not a finite one when it is none. */
export const readNumber = (value: unknown): number => Number(str0(value).replaceAll(",", ""));

/** The same, with 0 for what is no number. */
export function num(value: unknown): number {
  const number = readNumber(value);
  return Number.isFinite(number) ? number : 0;
}

const grouped = new Intl.NumberFormat("en-IN", { maximumFractionDigits: 2, signDisplay: "negative" });
/** 1234567.891 as "12,34,567.89". */
export const inr = (value: unknown): string => grouped.format(num(value));

/** How names, folios, classes and certificate numbers are compared. */
export const norm = (value: unknown): string => str(value).toLowerCase();

/** The texts that aren't empty, one behind the other. */
export const joined = (...values: unknown[]): string => values.map(str).filter(Boolean).join(" · ");

/** A copy in the order of a text, such as a date. What has the same text keeps its order. */
export const sortedBy = <T>(items: readonly T[], textOf: (item: T) => string): T[] =>
  items
    .map((item) => ({ item, text: textOf(item) }))
    .sort((a, b) => (a.text < b.text ? -1 : a.text > b.text ? 1 : 0))
    .map(({ item }) => item);
