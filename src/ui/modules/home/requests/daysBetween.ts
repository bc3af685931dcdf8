const DAY_MS = 24 * 60 * 60 * 1000;

/** How many days of the calendar there are from one to another, both counted. None while one of them is missing. */
export const daysBetween = (first: string, last: string): number =>
  first && last ? Math.max(0, (Date.parse(last) - Date.parse(first)) / DAY_MS + 1) : 0;
