const YEAR_FIRST = /^(\d{4})-(\d{2})-(\d{2})$/;
const YEAR_LAST = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})$/;

// Spreadsheets store dates as numbers of days. These are the numbers of 1 January 1970 and of 1 January 10000.
const EXCEL_EPOCH_OFFSET_DAYS = 25_569;
const FIRST_INVALID_SERIAL = 2_958_466;
const MS_PER_DAY = 24 * 60 * 60 * 1000;

/** The dates that a cell can mean, such as "2027-01-05": with the day first, as in India, and with the month first. */
interface PossibleDates {
  dayFirst?: string;
  monthFirst?: string;
}

function parsePossibleDates(cell: unknown): PossibleDates {
  if (typeof cell === "number") {
    if (!(cell >= 1 && cell < FIRST_INVALID_SERIAL)) return {};
    const time = (Math.floor(cell) - EXCEL_EPOCH_OFFSET_DAYS) * MS_PER_DAY;
    const dayFirst = new Date(time).toISOString().slice(0, 10);
    const [year, month, day] = dayFirst.split("-");
    // The spreadsheet program may have read a text with day and month swapped.
    return { dayFirst, monthFirst: toIsoDate(year, day, month) };
  }
  const text = String(cell).trim();
  const [, year, month, day] = YEAR_FIRST.exec(text) ?? [];
  if (year) return { dayFirst: toIsoDate(year, month, day) };
  const [, first, second, yearAtEnd] = YEAR_LAST.exec(text) ?? [];
  return first
    ? { dayFirst: toIsoDate(yearAtEnd, second, first), monthFirst: toIsoDate(yearAtEnd, first, second) }
    : {};
}

/** Returns undefined for dates that don't exist, such as 31 February. */
function toIsoDate(year: string, month: string, day: string): string | undefined {
  const text = `${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`;
  const date = new Date(text);
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(text) ? text : undefined;
}

/** Whether the date only makes sense with the month first, as in the US. */
export function isMonthFirst(cell: unknown): boolean {
  const { dayFirst, monthFirst } = parsePossibleDates(cell);
  return !dayFirst && monthFirst !== undefined;
}

/**
 * Reads a date, or explains why it can't be read. In a column with the month first, 05/06/2026 could be either date
 * and is refused.
 */
export function readDate(
  cell: unknown,
  heading: string,
  isMonthFirstColumn: boolean,
): { date: string } | { error: string } {
  const { dayFirst, monthFirst } = parsePossibleDates(cell);
  const date = dayFirst ?? monthFirst;
  if (!date) {
    return { error: `Invalid ${heading} "${String(cell).trim()}" — use yyyy-mm-dd or dd/mm/yyyy.` };
  }
  if (isMonthFirstColumn && monthFirst && monthFirst !== date) {
    const reason = "other dates in this column have the month first. Write them all as yyyy-mm-dd.";
    return { error: `${heading} may be ${date} or ${monthFirst}: ${reason}` };
  }
  return { date };
}
