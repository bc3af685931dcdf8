const DAY_MS = 24 * 60 * 60 * 1000;

/** How many days of the calendar a leave takes, its first and last included. None while one of them is missing. */
export const leaveDays = (first: string, last: string): number =>
  first && last ? Math.max(0, (Date.parse(last) - Date.parse(first)) / DAY_MS + 1) : 0;
