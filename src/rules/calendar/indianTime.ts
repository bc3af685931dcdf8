/** India has one time zone and no summer time. */
export const INDIA_UTC_OFFSET_MS = 5.5 * 60 * 60 * 1000;

/** Converts a timestamp to India's date and time, such as "2027-01-05" and "15:00". */
export function toIndianTime(timestamp: string | number): { day: string; time: string } {
  const shifted = new Date(new Date(timestamp).getTime() + INDIA_UTC_OFFSET_MS).toISOString();
  return { day: shifted.slice(0, 10), time: shifted.slice(11, 16) };
}

/** Converts India's date and time to a timestamp. */
export const fromIndianTime = (day: string, time: string): string =>
  new Date(`${day}T${time}+05:30`).toISOString();
