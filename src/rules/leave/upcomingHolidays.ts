export interface UpcomingHoliday {
  id: string;
  date: string;
  name: string;
}

/** From today on, the next one first. */
export const upcomingHolidays = (
  holidays: readonly { date: string; name: string }[] = [],
  today: string,
): UpcomingHoliday[] =>
  holidays
    .filter(({ date }) => date >= today)
    .map(({ date, name }) => ({ id: `${date} ${name}`, date, name }))
    .sort((one, other) => one.date.localeCompare(other.date));
