/**
 * Returns a stored value as text. Unlike `str`, keeps the spaces around it. Objects and other values that no field has, as
 * in a damaged backup, give "".
 */
export const str0 = (value: unknown): string =>
  value == null || typeof value === "object" || typeof value === "function" ? "" : String(value);

/** Returns a stored value as text, without spaces around it. */
export const str = (value: unknown): string => str0(value).trim();

/** Reads a number that may contain commas, such as "1,50,000". Returns NaN or Infinity for anything else. */
export const readNumber = (value: unknown): number => Number(str0(value).replaceAll(",", ""));

/** Like `readNumber`, but returns 0 for anything that isn't a number. */
export function num(value: unknown): number {
  const number = readNumber(value);
  return Number.isFinite(number) ? number : 0;
}

const indianNumberFormat = new Intl.NumberFormat("en-IN", {
  maximumFractionDigits: 2,
  signDisplay: "negative",
});
/** Formats a number with Indian digit grouping: "12,34,567.89" for 1234567.891. */
export const inr = (value: unknown): string => indianNumberFormat.format(num(value));

/** Brings names, folios, classes and certificate numbers into the form in which they are compared. */
export const norm = (value: unknown): string => str(value).toLowerCase();

/** Joins the texts that aren't empty with " · ". */
export const joinNonEmpty = (...values: unknown[]): string => values.map(str).filter(Boolean).join(" · ");

/** Returns a copy, sorted by a text of each item, such as its date. Items with the same text keep their order. */
export const sortByText = <T>(items: readonly T[], getText: (item: T) => string): T[] =>
  items
    .map((item) => ({ item, text: getText(item) }))
    .sort((a, b) => (a.text < b.text ? -1 : a.text > b.text ? 1 : 0))
    .map(({ item }) => item);

/** Reads the integer at the start of a text: 12 for "012" and "12 B", 0 for "A-12". */
export const readLeadingInteger = (value: unknown): number => Number.parseInt(str(value), 10) || 0;

/** Removes the floating-point error of a sum or product: 1.14 instead of 1.1400000000000001. */
export const removeFloatError = (result: number): number =>
  Number.isSafeInteger(result) ? result : Number(result.toPrecision(15));

/** Splits a list of certificate numbers, such as "3, 4; 7". */
export const splitList = (value: unknown): string[] => str(value).split(/[,;]/).map(str).filter(Boolean);

/** Compares certificate numbers, folios and names so that "2" comes before "10". */
export const compareNaturally = new Intl.Collator(undefined, { numeric: true }).compare;

/** Returns "1 doc" or "2 docs". The count must be at least 1. */
export const pluralize = (count: number, noun: string): string => `${count} ${noun}${count > 1 ? "s" : ""}`;
