import type { RegisterEntry, RulesContext } from "./model";
import { str, str0 } from "./textAndNumbers";

export const MONTHS = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"];

/** Checks only the form: 2025-02-31 is accepted, and calculations treat it as 3 March. */
export const isDate = (value: unknown): value is string =>
  typeof value === "string" && /^\d{4}-\d{2}-\d{2}$/.test(value);

const DAY_MS = 86_400_000;
/** The Gregorian calendar repeats itself after this time. */
const FOUR_CENTURIES_MS = 146_097 * DAY_MS;
/**
 * `Date.UTC` reads the years 0 to 99 as 1900 to 1999. Date fields have such a year while the user types: 0002 after the
 * first digit of 2025.
 */
const utcTime = (year: number, month: number, day: number) =>
  Date.UTC(year + 400, month - 1, day) - FOUR_CENTURIES_MS;
/** Returns NaN for each part if the text isn't a date. */
const parseDate = (date: string): [year: number, month: number, day: number] =>
  isDate(date)
    ? [Number(date.slice(0, 4)), Number(date.slice(5, 7)), Number(date.slice(8))]
    : [Number.NaN, Number.NaN, Number.NaN];
const toUtc = (date: string) => utcTime(...parseDate(date));
const fromUtc = (timestamp: number) =>
  Number.isNaN(timestamp) ? "" : new Date(timestamp).toISOString().slice(0, 10);

export const addDays = (date: string, days: number): string => fromUtc(toUtc(date) + days * DAY_MS);

/** Returns the same day of another month, or that month's last day if the month is too short. */
export function addMonths(date: string, months: number): string {
  const [year, month, day] = parseDate(date);
  const lastDay = new Date(utcTime(year, month + months + 1, 0)).getUTCDate();
  return fromUtc(utcTime(year, month + months, Math.min(day, lastDay)));
}

/** Returns a negative number if `to` is earlier, and NaN if one of the texts isn't a date. */
export const daysBetween = (from: string, to: string): number =>
  Math.round((toUtc(to) - toUtc(from)) / DAY_MS);

/** Returns the current date in the device's time zone. */
export function today(): string {
  const now = new Date();
  return fromUtc(utcTime(now.getFullYear(), now.getMonth() + 1, now.getDate()));
}

/** Formats a date as "05 Jul 2024". Returns any other text unchanged. */
export function fmtD(value: unknown): string {
  const text = str0(value);
  const month = isDate(text) && MONTHS[Number(text.slice(5, 7)) - 1];
  return month ? `${text.slice(8)} ${month} ${text.slice(0, 4)}` : text;
}

const toFyLabel = (startYear: number) => `${startYear}-${String((startYear + 1) % 100).padStart(2, "0")}`;
const fyEndInYear = (year: number) => `${String(year).padStart(4, "0")}-03-31`;

/** Returns the label of the financial year that ends on a date: "2024-25" for 2025-03-31. */
export const fyLabel = (end: unknown): string => (isDate(end) ? toFyLabel(Number(end.slice(0, 4)) - 1) : "");

/** Returns the last day of a financial year: 2025-03-31 for "2024-25", "2024/25" and "2024 – 2025". */
export function fyEndFromLabel(label: unknown): string {
  const start = /^(\d{4})\s*[-–/]\s*\d{2,4}$/.exec(str(label))?.[1];
  return start ? fyEndInYear(Number(start) + 1) : "";
}

/** Returns the label of the financial year that contains a date. */
export function fyFromDate(date: unknown): string {
  if (!isDate(date)) return "";
  const [year, month] = parseDate(date);
  return toFyLabel(month >= 4 ? year : year - 1);
}

/** Returns the end of the company's first financial year, always in the calendar year after the incorporation. */
export const firstFyEnd = ({ company }: RulesContext): string =>
  isDate(company.incDate) ? fyEndInYear(Number(company.incDate.slice(0, 4)) + 1) : "";

/** Returns the ends of the company's completed financial years, oldest first. Only the latest 30 are included. */
export function expectedFYs(ctx: RulesContext): string[] {
  const first = firstFyEnd(ctx);
  const now = today();
  const ends: string[] = [];
  if (!first) return ends;
  let year = Number(now.slice(0, 4));
  if (fyEndInYear(year) >= now) year -= 1;
  for (; fyEndInYear(year) >= first && ends.length < 30; year -= 1) ends.unshift(fyEndInYear(year));
  return ends;
}

/** Returns the financial year of a meeting. An AGM belongs to the previous year, whose accounts it adopts. */
export function meetFy({ type, date }: RegisterEntry): string {
  return fyFromDate(type === "AGM" && isDate(date) ? addMonths(date, -12) : date);
}
