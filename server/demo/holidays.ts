import { dayAfter } from "@server/store/clock";
import type { Holiday } from "@/contract/constants/settings";

const SUNDAY = 0;

/** Only holidays that have the same date every year. */
const FIXED_HOLIDAYS = [
  ["01-14", "Makar Sankranti"],
  ["01-26", "Republic Day"],
  ["05-01", "Labour Day"],
  ["08-15", "Independence Day"],
  ["10-02", "Gandhi Jayanti"],
  ["11-01", "Karnataka Rajyotsava"],
  ["12-25", "Christmas"],
];

export const listHolidays = (year: number): Holiday[] =>
  FIXED_HOLIDAYS.map(([day, name]) => ({ date: `${year}-${day}`, name }));

export const isWorkingDay = (date: string): boolean =>
  new Date(date).getUTCDay() !== SUNDAY && !FIXED_HOLIDAYS.some(([day]) => date.endsWith(day));

/**
 * Returns the date itself if it is a working day. Otherwise returns the next one, or the previous one if `step` is -1.
 */
export function toWorkingDay(date: string, step: 1 | -1 = 1): string {
  let day = date;
  while (!isWorkingDay(day)) day = dayAfter(day, step);
  return day;
}

/** Returns the timestamp of a time in India, such as "15:30". */
export const timestampOnDay = (date: string, time: string): string =>
  new Date(`${date}T${time}:00+05:30`).toISOString();
