const DAY_MS = 24 * 60 * 60 * 1000;
const DATE_ONLY_RE = /^\d{4}-\d{2}-\d{2}$/;
const TIME_24H_RE = /^(\d{1,2}):(\d{2})$/;

const day = { day: "2-digit", month: "short", year: "numeric" } as const;
const time = { hour: "numeric", minute: "2-digit", hour12: true } as const;

// Created only once: creating a formatter takes far longer than using it, and tables show thousands of dates.
const utcDay = new Intl.DateTimeFormat("en-IN", { ...day, timeZone: "UTC" });
const localDay = new Intl.DateTimeFormat("en-IN", day);
const localDayAndTime = new Intl.DateTimeFormat("en-IN", { ...day, ...time });
const localTime24 = new Intl.DateTimeFormat("en-GB", { hour: "2-digit", minute: "2-digit" });
const localTime12 = new Intl.DateTimeFormat("en-IN", { ...time, hour: "2-digit" });
const utcMonth = new Intl.DateTimeFormat("en-IN", { month: "long", year: "numeric", timeZone: "UTC" });
const utcWeekday = new Intl.DateTimeFormat("en-GB", { weekday: "long", timeZone: "UTC" });
const utcDayOfMonth = new Intl.DateTimeFormat("en-US", { month: "short", day: "numeric", timeZone: "UTC" });
const utcTime = new Intl.DateTimeFormat("en-IN", { ...time, timeZone: "UTC" });

type DateValue = string | Date | null | undefined;

/** "05 Apr 2026", or "—" without a value. A date without a time is the same day in every time zone. */
export function formatDateOnly(value: DateValue): string {
  if (!value) return "—";
  const date = new Date(value);
  if (Number.isNaN(date.getTime())) return String(value);
  if (typeof value !== "string" || !DATE_ONLY_RE.test(value)) return localDay.format(date);
  // JavaScript reads 30 February as 2 March. A day that doesn't exist is shown unchanged.
  return date.toISOString().startsWith(value) ? utcDay.format(date) : value;
}

/** "05 Apr 2026, 9:30 am" in the local time zone, or "—" without a value. */
export function formatDateTime(value: DateValue): string {
  if (!value) return "—";
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? String(value) : localDayAndTime.format(date);
}

/** "05 Apr 2026 14:05" in the local time zone. Easy to compare in a list. */
export function formatDateTime24(timestamp: string): string {
  const at = new Date(timestamp);
  return Number.isNaN(at.getTime()) ? timestamp : `${formatDateOnly(at)} ${localTime24.format(at)}`;
}

/**
 * "09:30 am" in the local time zone, or "—" without a value. All times are equally long, so that they're easy to
 * compare.
 */
export const formatClockTime = (timestamp: string | null | undefined): string =>
  timestamp ? localTime12.format(new Date(timestamp)) : "—";

/** "August 2026" for "2026-08". */
export const formatMonth = (month: string): string => utcMonth.format(new Date(`${month}-01`));

/** "Monday" for "2026-08-10". */
export const formatWeekday = (day: string): string => utcWeekday.format(new Date(day));

/** "Mon" for "2026-08-10". */
export const formatShortWeekday = (day: string): string => formatWeekday(day).slice(0, 3);

/** "Aug 10" for "2026-08-10". */
export const formatDayOfMonth = (day: string): string => utcDayOfMonth.format(new Date(day));

/** "6:05 pm" for "18:05", or "—" without a value. */
export function formatTime12(value: string | null | undefined): string {
  if (!value) return "—";
  const [, hours, minutes] = TIME_24H_RE.exec(value) ?? [];
  return hours ? utcTime.format(Date.UTC(2000, 0, 1, Number(hours), Number(minutes))) : value;
}

/** The date of a timestamp in the local time zone, as "YYYY-MM-DD". For the current date, use `useToday`. */
export function toLocalDay(timestamp: number | string | Date): string {
  const at = new Date(timestamp);
  const twoDigits = (part: number) => String(part).padStart(2, "0");
  return `${at.getFullYear()}-${twoDigits(at.getMonth() + 1)}-${twoDigits(at.getDate())}`;
}

/** Adds days to a date: "2026-02-28" and 1 give "2026-03-01". A negative number of days leads to an earlier date. */
export const shiftDate = (day: string, days: number): string =>
  new Date(Date.parse(day) + days * DAY_MS).toISOString().slice(0, 10);
