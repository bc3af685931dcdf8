const DAY_MS = 24 * 60 * 60 * 1000;
const STALE_DAYS = 90;
const VERY_OLD_DAYS = 180;

/** Whole days from an instant to now. */
const daysSince = (instant: string, now: number): number => Math.floor((now - Date.parse(instant)) / DAY_MS);

/** Whether a password should have been changed by now. What is very old is stale as well. */
export function passwordAge(updatedAt: string, now: number): { isStale: boolean; isVeryOld: boolean } {
  const days = daysSince(updatedAt, now);
  return { isStale: days >= STALE_DAYS, isVeryOld: days >= VERY_OLD_DAYS };
}
