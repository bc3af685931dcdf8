/** The punches of one day, as timestamps. */
export interface Punches {
  clockIn: string | null;
  clockOut: string | null;
}

/** The date under which attendance is stored. It is the date in UTC, so in India a new day starts at 05:30. */
export const attendanceDay = (now: number): string => new Date(now).toISOString().slice(0, 10);

/** Longer than any shift. Without a punch-out after this time, the staff member has forgotten it. */
const MAX_SHIFT_MS = 16 * 60 * 60 * 1000;

export const isAtWork = ({ clockIn, clockOut }: Punches, now: number): boolean =>
  clockIn !== null && clockOut === null && now - Date.parse(clockIn) < MAX_SHIFT_MS;

/**
 * The day to which a staff member's next punch belongs. It is yesterday if a night shift that started then hasn't
 * ended.
 */
export function dayOfNextPunch<Day extends Punches>(
  today: Day | undefined,
  yesterday: Day | undefined,
  now: number,
): Day | undefined {
  if (today?.clockIn) return today;
  return yesterday && isAtWork(yesterday, now) ? yesterday : today;
}
