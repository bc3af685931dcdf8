/** The firms' clocks stand in India, which has one time zone and no summer time. */
export const INDIA_UTC_OFFSET_MS = 5.5 * 60 * 60 * 1000;

/** What the clocks in India show at an instant: "2027-01-05" and "15:00". */
export function toIndianTime(instant: string | number): { day: string; time: string } {
  const shown = new Date(new Date(instant).getTime() + INDIA_UTC_OFFSET_MS).toISOString();
  return { day: shown.slice(0, 10), time: shown.slice(11, 16) };
}

/** The instant at which they show it. */
export const fromIndianTime = (day: string, time: string): string =>
  new Date(`${day}T${time}+05:30`).toISOString();
