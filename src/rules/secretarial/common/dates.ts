import type { RegisterEntry, RulesContext } from "./model";
import { str, str0 } from "./textAndNumbers";

export const MONTHS = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"];

/** Only the shape is looked at: 2025-02-31 is a date, and counts as 3 March. */
export const isDate = (value: unknown): value is string =>
  typeof value === "string" && /^\d{4}-\d{2}-\d{2}$/.test(value);

const DAY = 86_400_000;
/** After 400 years the calendar repeats itself. */
const CYCLE = 146_097 * DAY;
/** `Date.UTC` takes the years that appear while one is typed, such as 0002, for those of the last century. */
const utc = (year: number, month: number, day: number) => Date.UTC(year + 400, month - 1, day) - CYCLE;
/** Not numbers for what is no date. */
const partsOf = (date: string): [year: number, month: number, day: number] =>
  isDate(date)
    ? [Number(date.slice(0, 4)), Number(date.slice(5, 7)), Number(date.slice(8))]
    : [Number.NaN, Number.NaN, Number.NaN];
const toUtc = (date: string) => utc(...partsOf(date));
const fromUtc = (instant: number) =>
  Number.isNaN(instant) ? "" : new Date(instant).toISOString().slice(0, 10);

/** The date so many days later. */
export const addDays = (date: string, days: number): string => fromUtc(toUtc(date) + days * DAY);

/** The same day so many months later, or that month's last. */
export function addMonths(date: string, months: number): string {
  const [year, month, day] = partsOf(date);
  const lastDay = new Date(utc(year, month + months + 1, 0)).getUTCDate();
  return fromUtc(utc(year, month + months, Math.min(day, lastDay)));
}

/** From one date to the other; not a number when one of them is no date. */
export const daysBetween = (from: string, to: string): number => Math.round((toUtc(to) - toUtc(from)) / DAY);

/** The date where the user is. */
export function today(): string {
  const now = new Date();
  return fromUtc(utc(now.getFullYear(), now.getMonth() + 1, now.getDate()));
}

/** "05 Jul 2024"; what is no date stays as it is. */
export function fmtD(value: unknown): string {
  const text = str0(value);
  const month = isDate(text) && MONTHS[Number(text.slice(5, 7)) - 1];
  return month ? `${text.slice(8)} ${month} ${text.slice(0, 4)}` : text;
}

const labelFrom = (startYear: number) => `${startYear}-${String((startYear + 1) % 100).padStart(2, "0")}`;
const yearEnd = (year: number) => `${String(year).padStart(4, "0")}-03-31`;

/** The financial year that ends on a date: "2024-25". */
export const fyLabel = (end: unknown): string => (isDate(end) ? labelFrom(Number(end.slice(0, 4)) - 1) : "");

/** The last day of a financial year, also of one written "2024/25" or "2024 – 2025". */
export function fyEndFromLabel(label: unknown): string {
  const start = /^(\d{4})\s*[-–/]\s*\d{2,4}$/.exec(str(label))?.[1];
  return start ? yearEnd(Number(start) + 1) : "";
}

/** The financial year that a date lies in. */
export function fyFromDate(date: unknown): string {
  if (!isDate(date)) return "";
  const [year, month] = partsOf(date);
  return labelFrom(month >= 4 ? year : year - 1);
}

/** The first year ends in the calendar year after the incorporation. */
export const firstFyEnd = ({ company }: RulesContext): string =>
  isDate(company.incDate) ? yearEnd(Number(company.incDate.slice(0, 4)) + 1) : "";

/** The ends of the financial years that a company has completed; of an old company the latest 30. */
export function expectedFYs(ctx: RulesContext): string[] {
  const first = firstFyEnd(ctx);
  const now = today();
  const ends: string[] = [];
  if (!first) return ends;
  let year = Number(now.slice(0, 4));
  if (yearEnd(year) >= now) year -= 1;
  for (; yearEnd(year) >= first && ends.length < 30; year -= 1) ends.unshift(yearEnd(year));
  return ends;
}

/** The financial year that a meeting belongs to: an AGM deals with the year before its own. */
export function meetFy({ type, date }: RegisterEntry): string {
  return fyFromDate(type === "AGM" && isDate(date) ? addMonths(date, -12) : date);
}
