const DAY_MS = 24 * 60 * 60 * 1000;
const STALE_DAYS = 90;
const VERY_OLD_DAYS = 180;

const daysSince = (timestamp: string, now: number): number =>
  Math.floor((now - Date.parse(timestamp)) / DAY_MS);

/** Whether a password should be changed. A very old password is also stale. */
export function passwordAge(updatedAt: string, now: number): { isStale: boolean; isVeryOld: boolean } {
  const days = daysSince(updatedAt, now);
  return { isStale: days >= STALE_DAYS, isVeryOld: days >= VERY_OLD_DAYS };
}
