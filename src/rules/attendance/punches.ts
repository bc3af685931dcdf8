/** The punches of one day, as instants. */
export interface Punches {
  clockIn: string | null;
  clockOut: string | null;
}

/** The day whose attendance it is. It begins everywhere when the day in UTC does. */
export const attendanceDay = (now: number): string => new Date(now).toISOString().slice(0, 10);

/** Longer than any shift. Whoever is still punched in by then has forgotten to punch out. */
const LONGEST_SHIFT_MS = 16 * 60 * 60 * 1000;

/** Whether somebody has punched in and is still at work. */
export const isAtWork = ({ clockIn, clockOut }: Punches, now: number): boolean =>
  clockIn !== null && clockOut === null && now - Date.parse(clockIn) < LONGEST_SHIFT_MS;

/**
 * The day that somebody's next punch belongs to: today once he has punched in, else yesterday while he is still at work
 * since then. A night shift ends on the next day, and a punch-out forgotten yesterday doesn't bar today.
 */
export function dayOfNextPunch<Day extends Punches>(
  today: Day | undefined,
  yesterday: Day | undefined,
  now: number,
): Day | undefined {
  if (today?.clockIn) return today;
  return yesterday && isAtWork(yesterday, now) ? yesterday : today;
}
