import { date } from "@/contract/fields";
import { INDIA_UTC_OFFSET_MS } from "@/rules/calendar/indianTime";
import { refuseField } from "./refusal";

const DAY_MS = 24 * 60 * 60 * 1000;

export interface Clock {
  /** The current time in UTC: "2027-01-05T09:30:00.000Z". */
  now: () => string;
  /** Today's date in India: "2027-01-05". */
  today: () => string;
  /**
   * The date to which a clock-in or clock-out belongs. It is the date in UTC, so a new day begins at 5:30 a.m. in
   * India.
   */
  attendanceDay: () => string;
  /** A negative number of seconds gives a time in the past. */
  secondsFromNow: (seconds: number) => string;
}

/** A clock that begins at the time `start` and runs on from there. Without `start`, it shows the real time. */
export function startClock(start?: string): Clock {
  const offsetMs = start === undefined ? 0 : Date.parse(start) - Date.now();
  return createClock(() => Date.now() + offsetMs);
}

export function createClock(getMilliseconds: () => number): Clock {
  const at = (offset: number) => new Date(getMilliseconds() + offset).toISOString();
  return {
    now: () => at(0),
    today: () => at(INDIA_UTC_OFFSET_MS).slice(0, 10),
    attendanceDay: () => at(0).slice(0, 10),
    secondsFromNow: (seconds) => at(seconds * 1000),
  };
}

/**
 * Refuses invalid dates, because lists would sort by them and screens would show them. Pass today's date as
 * `latestDate` for events that have already happened.
 */
export function checkDates(fields: Record<string, string | undefined>, latestDate = "9999-12-31"): void {
  for (const [name, day] of Object.entries(fields)) {
    if (day === undefined) continue;
    if (!date().safeParse(day).success) {
      refuseField(name, day ? `${day} isn't a valid date.` : "Choose a date.");
    }
    if (day > latestDate) refuseField(name, "This day is in the future. Choose an earlier day.");
  }
}

const dayFormat = new Intl.DateTimeFormat("en-IN", { dateStyle: "medium", timeZone: "UTC" });
/** Returns "7 May 2026" for "2026-05-07". */
export const formatDay = (day: string): string => dayFormat.format(new Date(day));

type DateFields<Field extends string> = { readonly [F in Field]?: string | null };

/**
 * Refuses an end date before the start date, even if only one of them is changed. Stored dates in the wrong order are
 * accepted as long as neither is changed.
 */
export function checkDateOrder<Field extends string>(
  [startField, endField]: readonly [Field, Field],
  changes: DateFields<Field>,
  before: DateFields<Field> = {},
  message = "The end date can't be before the start date. Correct one of them.",
): void {
  const dayOf = (field: Field) => (changes[field] === undefined ? before[field] : changes[field]);
  const [start, end] = [dayOf(startField), dayOf(endField)];
  if (!start || !end || end >= start || (start === before[startField] && end === before[endField])) return;
  refuseField(end === before[endField] ? startField : endField, message);
}

/** Returns the next day, or the day that is `days` later. A negative number gives an earlier day. */
export const dayAfter = (day: string, days = 1): string =>
  new Date(Date.parse(day) + days * DAY_MS).toISOString().slice(0, 10);

/** The time in UTC at which a day begins in India. With `daysLater`, that of a later day. */
export const startOfDay = (day: string, daysLater = 0): string =>
  new Date(Date.parse(day) + daysLater * DAY_MS - INDIA_UTC_OFFSET_MS).toISOString();
