import { type Column, matchColumns } from "./columns";
import { isMonthFirst, readDate } from "./dates";

/** A row's cells by the headings of their columns. */
export type Row = Record<string, string | number | boolean | undefined>;

/** A list as its spreadsheet has it. */
interface Sheet {
  headers: readonly string[];
  rows: readonly Row[];
  /** The number that each row has in the sheet. */
  rowNumbers: readonly number[];
}

/** A csv file keeps what was to be seen: of a number too long for its column that is "9.19845E+11", or "######". */
const SHORTENED = /^(-?\d([.,]\d+)?E\+\d+|##+)$/;
const IS_SHORTENED = "Excel has shortened this number. Format the column as text and save again.";

const textOf = (cell: Row[string]) => String(cell ?? "").trim();

/** Of several columns that fit, such as "Email ID" and "Email", the first that is filled counts. */
const nameIn = (row: Row, fitting: readonly string[]) =>
  fitting.find((name) => textOf(row[name])) ?? fitting[0];

/**
 * Reads the rows of a sheet, whatever it calls its columns: `mapRow` gets their cells by Kavlo's own headings. A row
 * with a value that can't be right is refused with the reason.
 */
export function readSheet<Mapped>(
  { headers, rows, rowNumbers }: Sheet,
  columns: readonly Column[],
  mapRow: (row: Row, rowNumber: number) => Mapped,
) {
  const { names, unused, missing } = matchColumns(columns, headers);
  const american = new Set<Column>();
  for (const [column, fitting] of names) {
    if (column.isDate && rows.some((row) => isMonthFirst(row[nameIn(row, fitting)]))) american.add(column);
  }

  const taken = new Set<string>();
  function readRow(row: Row, index: number) {
    const rowNumber = rowNumbers[index];
    // Lists that were made for paper have them on each page.
    if ([...names.values()].every(([name]) => row[name] === name))
      return { rowNumber, error: "This row repeats the headings." };
    const cells: Row = {};
    for (const [column, fitting] of names) {
      const { heading, isDate } = column;
      const name = nameIn(row, fitting);
      taken.add(name);
      const cell = row[name];
      const written = textOf(cell);
      if (SHORTENED.test(written)) return { rowNumber, error: `${heading}: ${IS_SHORTENED}` };
      cells[heading] = cell;
      if (!isDate || !written) continue;
      const read = readDate(cell, heading, american.has(column));
      if ("error" in read) return { rowNumber, error: read.error };
      cells[heading] = read.date;
    }
    return mapRow(cells, rowNumber);
  }

  const read = missing.length > 0 ? [] : rows.map(readRow);
  return {
    unused: unused.filter((name) => !taken.has(name)),
    missing: missing.map(({ heading }) => heading),
    rows: read,
  };
}
