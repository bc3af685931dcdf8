import { dayAfter } from "@server/store/clock";
import type { Holiday } from "@/contract/constants/settings";

const SUNDAY = 0;

/** Those whose day of the year never moves. */
const HOLIDAYS = [
  ["01-14", "Makar Sankranti"],
  ["01-26", "Republic Day"],
  ["05-01", "Labour Day"],
  ["08-15", "Independence Day"],
  ["10-02", "Gandhi Jayanti"],
  ["11-01", "Karnataka Rajyotsava"],
  ["12-25", "Christmas"],
];

export const holidaysOf = (year: number): Holiday[] =>
  HOLIDAYS.map(([day, name]) => ({ date: `${year}-${day}`, name }));

export const isWorkingDay = (date: string): boolean =>
  new Date(date).getUTCDay() !== SUNDAY && !HOLIDAYS.some(([day]) => date.endsWith(day));

/** The day itself if the firm works on it, else the next one on which it does; with a step of -1, the last one before. */
export function workingDay(date: string, step: 1 | -1 = 1): string {
  let day = date;
  while (!isWorkingDay(day)) day = dayAfter(day, step);
  return day;
}

/** The instant at which clocks in India show a time on a day. */
export const onDay = (date: string, time: string): string =>
  new Date(`${date}T${time}:00+05:30`).toISOString();
