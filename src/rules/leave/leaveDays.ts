const DAY_MS = 24 * 60 * 60 * 1000;

/** The number of calendar days from the first to the last day of a leave, both included. 0 if a date is missing. */
export const leaveDays = (firstDay: string, lastDay: string): number =>
  firstDay && lastDay ? Math.max(0, (Date.parse(lastDay) - Date.parse(firstDay)) / DAY_MS + 1) : 0;
