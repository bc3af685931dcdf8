import { date } from "@/contract/fields";
import { INDIA_AHEAD_MS } from "@/rules/calendar/indianTime";
import { refuseField } from "./refusal";

const DAY_MS = 24 * 60 * 60 * 1000;

export interface Clock {
  /** This instant in UTC, "2027-01-05T09:30:00.000Z". */
  now: () => string;
  /** The firm's day, "2027-01-05". */
  today: () => string;
  /** The day that punches belong to. It is the one in UTC: in India it begins at half past five. */
  attendanceDay: () => string;
  /** An instant so many seconds from now. */
  in: (seconds: number) => string;
}

/** A clock that started at `start` and runs on from there; the real time without it. */
export function startClock(start?: string): Clock {
  const ahead = start === undefined ? 0 : Date.parse(start) - Date.now();
  return clockOver(() => Date.now() + ahead);
}

export function clockOver(milliseconds: () => number): Clock {
  const at = (later: number) => new Date(milliseconds() + later).toISOString();
  return {
    now: () => at(0),
    today: () => at(INDIA_AHEAD_MS).slice(0, 10),
    attendanceDay: () => at(0).slice(0, 10),
    in: (seconds) => at(seconds * 1000),
  };
}

/**
 * Refuses what stands in place of a day and is none: lists would sort by it, and screens show it as it is. What has
 * happened already lies no later than `today`.
 */
export function checkDays(fields: Record<string, string | undefined>, today = "9999-12-31"): void {
  for (const [name, day] of Object.entries(fields)) {
    if (day === undefined) continue;
    if (!date().safeParse(day).success) {
      refuseField(name, day ? `${day} is no day of the calendar.` : "Choose a date.");
    }
    if (day > today) refuseField(name, "This day is still to come.");
  }
}

const days = new Intl.DateTimeFormat("en-IN", { dateStyle: "medium", timeZone: "UTC" });
/** "7 May 2026" */
export const dayInWords = (day: string): string => days.format(new Date(day));

type Days<Field extends string> = { readonly [F in Field]?: string | null };

/** Refuses what ends before it begins, also when only one of the two days is changed. What was stored so may stay. */
export function checkOrder<Field extends string>(
  [first, last]: readonly [Field, Field],
  changes: Days<Field>,
  before: Days<Field> = {},
  message = "This ends before it begins. Correct one of its dates.",
): void {
  const dayOf = (field: Field) => (changes[field] === undefined ? before[field] : changes[field]);
  const [start, end] = [dayOf(first), dayOf(last)];
  if (!start || !end || end >= start || (start === before[first] && end === before[last])) return;
  refuseField(end === before[last] ? first : last, message);
}

/** The day after another, or so many days after it. */
export const dayAfter = (day: string, days = 1): string =>
  new Date(Date.parse(day) + days * DAY_MS).toISOString().slice(0, 10);

/** The instant at which a day begins in India, or the one so many days later. */
export const startOfDay = (day: string, later = 0): string =>
  new Date(Date.parse(day) + later * DAY_MS - INDIA_AHEAD_MS).toISOString();
