import { type Column, matchColumns } from "./columns";
import { isMonthFirst, readDate } from "./dates";

/** A row's cells by column heading. */
export type Row = Record<string, string | number | boolean | undefined>;

interface Sheet {
  headers: readonly string[];
  rows: readonly Row[];
  /** The number of each row in the spreadsheet, for error messages. */
  rowNumbers: readonly number[];
}

/** CSV files contain numbers as Excel showed them: "9.19845E+11" or "######" if the column was too narrow. */
const SHORTENED_NUMBER = /^(-?\d([.,]\d+)?E\+\d+|##+)$/;
const SHORTENED_NUMBER_MESSAGE = "Excel has shortened this number. Format the column as text and save again.";

const cellText = (cell: Row[string]) => String(cell ?? "").trim();

/** The first matching heading with a value in this row, if both "Email ID" and "Email" exist, for example. */
const findFilledHeading = (row: Row, matchingHeadings: readonly string[]) =>
  matchingHeadings.find((name) => cellText(row[name])) ?? matchingHeadings[0];

/**
 * Converts the rows of a spreadsheet with `mapRow`, which gets the cells by Kavlo's own column headings. A row with
 * an invalid value becomes an error.
 */
export function readSheet<Mapped>(
  { headers, rows, rowNumbers }: Sheet,
  columns: readonly Column[],
  mapRow: (row: Row, rowNumber: number) => Mapped,
) {
  const { headingsByColumn, unused, missing } = matchColumns(columns, headers);
  const monthFirstColumns = new Set<Column>();
  for (const [column, matchingHeadings] of headingsByColumn) {
    if (column.isDate && rows.some((row) => isMonthFirst(row[findFilledHeading(row, matchingHeadings)])))
      monthFirstColumns.add(column);
  }

  const usedHeadings = new Set<string>();
  function readRow(row: Row, index: number) {
    const rowNumber = rowNumbers[index];
    // Lists for printing repeat the headings on each page.
    if ([...headingsByColumn.values()].every(([name]) => row[name] === name))
      return { rowNumber, error: "This row repeats the headings." };
    const cells: Row = {};
    for (const [column, matchingHeadings] of headingsByColumn) {
      const { heading, isDate } = column;
      const name = findFilledHeading(row, matchingHeadings);
      usedHeadings.add(name);
      const cell = row[name];
      const text = cellText(cell);
      if (SHORTENED_NUMBER.test(text)) return { rowNumber, error: `${heading}: ${SHORTENED_NUMBER_MESSAGE}` };
      cells[heading] = cell;
      if (!isDate || !text) continue;
      const parsedDate = readDate(cell, heading, monthFirstColumns.has(column));
      if ("error" in parsedDate) return { rowNumber, error: parsedDate.error };
      cells[heading] = parsedDate.date;
    }
    return mapRow(cells, rowNumber);
  }

  const read = missing.length > 0 ? [] : rows.map(readRow);
  return {
    unused: unused.filter((name) => !usedHeadings.has(name)),
    missing: missing.map(({ heading }) => heading),
    rows: read,
  };
}
