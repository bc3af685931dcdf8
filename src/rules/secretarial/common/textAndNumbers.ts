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
export const joinNonEmpty = (...values: unknown[]): string => values.map(str).filter(Boolean).join(" · ");

/** A copy in the order of a text, such as a date. What has the same text keeps its order. */
export const sortByText = <T>(items: readonly T[], textOf: (item: T) => string): T[] =>
  items
    .map((item) => ({ item, text: textOf(item) }))
    .sort((a, b) => (a.text < b.text ? -1 : a.text > b.text ? 1 : 0))
    .map(({ item }) => item);

/** The whole number that a text begins with: 12 of "012" and "12 B", 0 of "A-12". */
export const readLeadingInteger = (value: unknown): number => Number.parseInt(str(value), 10) || 0;

/** A sum or product of decimals without what binary numbers add to it: 1.14, not 1.1400000000000001. */
export const removeFloatError = (result: number): number =>
  Number.isSafeInteger(result) ? result : Number(result.toPrecision(15));

/** The numbers in a list such as "3, 4; 7". */
export const splitList = (value: unknown): string[] => str(value).split(/[,;]/).map(str).filter(Boolean);

/** How certificates stand in a list: "2" before "10". */
export const compareNaturally = new Intl.Collator(undefined, { numeric: true }).compare;

/** "1 doc", "2 docs" */
export const pluralize = (count: number, noun: string): string => `${count} ${noun}${count > 1 ? "s" : ""}`;
