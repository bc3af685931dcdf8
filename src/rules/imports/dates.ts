const YEAR_FIRST = /^(\d{4})-(\d{2})-(\d{2})$/;
const YEAR_LAST = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})$/;

/** The day that spreadsheets give the number of 1 January 1970, and the first that they don't count any more. */
const EXCEL_EPOCH_OFFSET_DAYS = 25_569;
const END_OF_SERIALS = 2_958_466;
const MS_PER_DAY = 24 * 60 * 60 * 1000;

/** What a cell can mean, as "2027-01-05": with the day before the month, as India writes it, and the other way. */
interface Readings {
  dayFirst?: string;
  monthFirst?: string;
}

function readingsOf(cell: unknown): Readings {
  if (typeof cell === "number") {
    if (!(cell >= 1 && cell < END_OF_SERIALS)) return {};
    const time = (Math.floor(cell) - EXCEL_EPOCH_OFFSET_DAYS) * MS_PER_DAY;
    const dayFirst = new Date(time).toISOString().slice(0, 10);
    const [year, month, day] = dayFirst.split("-");
    // The spreadsheet may itself have made it of a text, and have taken the month for the day.
    return { dayFirst, monthFirst: toIsoDate(year, day, month) };
  }
  const written = String(cell).trim();
  const [, year, month, day] = YEAR_FIRST.exec(written) ?? [];
  if (year) return { dayFirst: toIsoDate(year, month, day) };
  const [, first, second, itsYear] = YEAR_LAST.exec(written) ?? [];
  return first
    ? { dayFirst: toIsoDate(itsYear, second, first), monthFirst: toIsoDate(itsYear, first, second) }
    : {};
}

/** Nothing for a day that the calendar doesn't have. */
function toIsoDate(year: string, month: string, day: string): string | undefined {
  const written = `${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`;
  const date = new Date(written);
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(written) ? written : undefined;
}

/** Whether a cell shows that its column was written in America. */
export function isMonthFirst(cell: unknown): boolean {
  const { dayFirst, monthFirst } = readingsOf(cell);
  return !dayFirst && monthFirst !== undefined;
}

/** The day in a cell, or why it can't be told. In an American column most days up to the 12th could be two. */
export function readDate(
  cell: unknown,
  heading: string,
  isAmerican: boolean,
): { date: string } | { error: string } {
  const { dayFirst, monthFirst } = readingsOf(cell);
  const date = dayFirst ?? monthFirst;
  if (!date) {
    return { error: `Invalid ${heading} "${String(cell).trim()}" — use yyyy-mm-dd or dd/mm/yyyy.` };
  }
  if (isAmerican && monthFirst && monthFirst !== date) {
    const reason = "other dates in this column have the month first. Write them all as yyyy-mm-dd.";
    return { error: `${heading} may be ${date} or ${monthFirst}: ${reason}` };
  }
  return { date };
}
