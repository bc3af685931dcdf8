import { shiftDate } from "./dates";

/** Returns the 42 days that a calendar shows for a month, such as "2026-08": six weeks, each starting on a Sunday. */
export function buildGrid(month: string): string[] {
  const first = `${month}-01`;
  const weekday = new Date(first).getUTCDay();
  return Array.from({ length: 42 }, (_, index) => shiftDate(first, index - weekday));
}
