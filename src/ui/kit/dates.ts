const DAY_MS = 24 * 60 * 60 * 1000;
const DATE_ONLY_RE = /^\d{4}-\d{2}-\d{2}$/;
const TIME_24H_RE = /^(\d{1,2}):(\d{2})$/;

const day = { day: "2-digit", month: "short", year: "numeric" } as const;
const time = { hour: "numeric", minute: "2-digit", hour12: true } as const;

// Made once: making a formatter takes far longer than using it, and tables print thousands of dates.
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

/** "05 Apr 2026", or "—" without a value. A date without a time is that day in every time zone. */
export function formatDateOnly(value: DateValue): string {
  if (!value) return "—";
  const date = new Date(value);
  if (Number.isNaN(date.getTime())) return String(value);
  if (typeof value !== "string" || !DATE_ONLY_RE.test(value)) return localDay.format(date);
  // The runtime rolls 30 February over into March: a day that doesn't exist is shown as it is.
  return date.toISOString().startsWith(value) ? utcDay.format(date) : value;
}

/** "05 Apr 2026, 9:30 am" on this machine's clock, or "—" without a value. */
export function formatDateTime(value: DateValue): string {
  if (!value) return "—";
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? String(value) : localDayAndTime.format(date);
}

/** "05 Apr 2026 14:05" on this machine's clock: for what is read in a row, one below the other. */
export function formatDateTime24(instant: string): string {
  const at = new Date(instant);
  return Number.isNaN(at.getTime()) ? instant : `${formatDateOnly(at)} ${localTime24.format(at)}`;
}

/** "09:30 am" on this machine's clock, or "—" without a value: for times that are compared. */
export const formatClockTime = (instant: string | null | undefined): string =>
  instant ? localTime12.format(new Date(instant)) : "—";

/** "August 2026" for "2026-08". */
export const formatMonth = (month: string): string => utcMonth.format(new Date(`${month}-01`));

/** "Monday" for "2026-08-10". */
export const formatWeekday = (day: string): string => utcWeekday.format(new Date(day));

/** "Mon" for the same. */
export const shortWeekday = (day: string): string => formatWeekday(day).slice(0, 3);

/** "Aug 10" for "2026-08-10", where the year is known. */
export const formatDayOfMonth = (day: string): string => utcDayOfMonth.format(new Date(day));

/** The wall clock's "18:05" as "6:05 pm", or "—" without a value. */
export function formatTime12(value: string | null | undefined): string {
  if (!value) return "—";
  const [, hours, minutes] = TIME_24H_RE.exec(value) ?? [];
  return hours ? utcTime.format(Date.UTC(2000, 0, 1, Number(hours), Number(minutes))) : value;
}

/** The day that it is here at an instant, as "YYYY-MM-DD". Of this one `useToday` knows it. */
export function localDayOf(instant: number | string | Date): string {
  const at = new Date(instant);
  const twoDigits = (part: number) => String(part).padStart(2, "0");
  return `${at.getFullYear()}-${twoDigits(at.getMonth() + 1)}-${twoDigits(at.getDate())}`;
}

/** The day so many days after another, or before it: "2026-03-01" after "2026-02-28". */
export const shiftDate = (day: string, days: number): string =>
  new Date(Date.parse(day) + days * DAY_MS).toISOString().slice(0, 10);
