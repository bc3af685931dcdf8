import { shiftDate } from "./dates";

/** The 42 days that a calendar shows for a month, "2026-08": six weeks from the Sunday on or before its first day. */
export function buildGrid(month: string): string[] {
  const first = `${month}-01`;
  const weekday = new Date(first).getUTCDay();
  return Array.from({ length: 42 }, (_, index) => shiftDate(first, index - weekday));
}
