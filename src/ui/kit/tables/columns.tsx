import type { ReactNode } from "react";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";
import { formatDateOnly } from "@/ui/kit/dates";
import { type AmountForm, formatAmount, formatNumber } from "@/ui/kit/numbers";
import { SingleLineName } from "@/ui/kit/SingleLineName";
import type { TableColumn } from "./DataTable";

type ValueGetter<T, Kind> = (record: T) => Kind | null | undefined;
type ColumnOptions<T> = Partial<Omit<TableColumn<T>, "header" | "cell">>;

const NO_VALUE = <span className="text-fainter">—</span>;

/** A text that is never truncated or wrapped, not even in print. */
export const CodeText = ({ children }: { children: string }) => (
  <span className="whitespace-nowrap font-mono text-small tracking-[-0.02em] print:text-tiny">
    {children}
  </span>
);

/** The column that names the record, as a text or a `TwoLineCell`. */
export const nameColumn = <T,>(
  header: string,
  getName: ValueGetter<T, ReactNode>,
  options?: ColumnOptions<T>,
): TableColumn<T> => ({
  header,
  width: 250,
  grows: true,
  pinned: true,
  cell: (record) => {
    const shown = getName(record) || NO_VALUE;
    if (typeof shown !== "string") return shown;
    return (
      <span className="font-semibold text-primary">
        <SingleLineName name={shown} />
      </span>
    );
  },
  ...options,
});

export const textColumn = <T,>(
  header: string,
  getText: ValueGetter<T, ReactNode>,
  options?: ColumnOptions<T>,
): TableColumn<T> => ({
  header,
  width: 160,
  grows: true,
  cell: (record) => getText(record) || NO_VALUE,
  ...options,
});

/** The length of a company's registration number (CIN), the longest common code. Longer ones may be truncated. */
const MAX_MEASURED_LETTERS = 21;

/** Returns a function that finds the longest text of all records. It caches the result for the same array. */
export function longestTextFinder<T>(getText: ValueGetter<T, string>): (records: readonly T[]) => string {
  let lastRecords: readonly T[] | undefined;
  let longest = "";
  return (records) => {
    if (records === lastRecords) return longest;
    lastRecords = records;
    longest = "";
    for (const record of records) {
      const shown = getText(record) ?? "";
      if (shown.length > longest.length) longest = shown;
    }
    return longest;
  };
}

/** For ids, registration numbers and phone numbers. */
export const codeColumn = <T,>(
  header: string,
  getCode: ValueGetter<T, string>,
  options?: ColumnOptions<T>,
): TableColumn<T> => ({
  header,
  width: 140,
  longestText: longestTextFinder((record) => getCode(record)?.slice(0, MAX_MEASURED_LETTERS)),
  cell: (record) => {
    const shown = getCode(record);
    return shown ? <CodeText>{shown}</CodeText> : NO_VALUE;
  },
  ...options,
});

export const dateColumn = <T,>(header: string, getDate: ValueGetter<T, string>, options?: ColumnOptions<T>) =>
  codeColumn<T>(
    header,
    (record) => {
      const day = getDate(record);
      return day && formatDateOnly(day);
    },
    // All dates are equally long.
    { width: 114, longestText: undefined, ...options },
  );

export const badgeColumn = <T,>(
  header: string,
  getText: ValueGetter<T, string>,
  variant: (record: T) => BadgeVariant,
  options?: ColumnOptions<T>,
): TableColumn<T> => ({
  header,
  width: 120,
  cell: (record) => {
    const shown = getText(record);
    if (!shown) return NO_VALUE;
    return (
      <Badge variant={variant(record)} className="max-w-full">
        <span className="truncate">{shown}</span>
      </Badge>
    );
  },
  ...options,
});

interface FigureOptions<T> extends ColumnOptions<T> {
  /** The totals row shows the sum of all records. */
  isSummed?: boolean;
}

/**
 * Returns a number that is at least as wide as each of the figures. Formatting thousands of them would take far longer.
 */
function widestFigure(figures: readonly number[]): number {
  const largest = figures.reduce((most, figure) => Math.max(most, Math.abs(figure)), 0);
  const paise = figures.some((figure) => figure % 1) ? 0.25 : 0;
  return (Math.floor(largest) + paise) * (figures.some((figure) => figure < 0) ? -1 : 1);
}

function figureColumn<T>(
  header: string,
  getFigure: ValueGetter<T, number>,
  format: (figure: number) => string,
  { isSummed, ...options }: FigureOptions<T> = {},
): TableColumn<T> {
  const sum = (records: readonly T[]) =>
    records.reduce((total, record) => total + (getFigure(record) ?? 0), 0);
  return {
    header,
    width: 110,
    numeric: true,
    longestText: (records) => {
      const figures = records.map((record) => getFigure(record) ?? 0);
      return format(widestFigure(isSummed ? [...figures, sum(records)] : figures));
    },
    cell: (record) => {
      const shown = getFigure(record);
      return shown == null ? NO_VALUE : <CodeText>{format(shown)}</CodeText>;
    },
    total: isSummed ? (records) => <CodeText>{format(sum(records))}</CodeText> : undefined,
    ...options,
  };
}

export const numberColumn = <T,>(
  header: string,
  getNumber: ValueGetter<T, number>,
  options?: FigureOptions<T>,
) => figureColumn(header, getNumber, formatNumber, options);

/** In rupees. */
export const amountColumn = <T,>(
  header: string,
  getAmount: ValueGetter<T, number>,
  { form, ...options }: FigureOptions<T> & { form?: AmountForm } = {},
) => figureColumn(header, getAmount, (rupees) => formatAmount(rupees, form), { width: 140, ...options });
