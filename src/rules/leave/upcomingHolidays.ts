export interface UpcomingHoliday {
  id: string;
  date: string;
  name: string;
}

/** The holidays from today on, in the order of their dates. */
export const upcomingHolidays = (
  holidays: readonly { date: string; name: string }[] = [],
  today: string,
): UpcomingHoliday[] =>
  holidays
    .filter(({ date }) => date >= today)
    .map(({ date, name }) => ({ id: `${date} ${name}`, date, name }))
    .sort((one, other) => one.date.localeCompare(other.date));
