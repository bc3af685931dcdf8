import type { ReactNode } from "react";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";
import { formatDateOnly } from "@/ui/kit/dates";
import { NameOnOneLine } from "@/ui/kit/NameOnOneLine";
import { type AmountForm, formatAmount, formatNumber } from "@/ui/kit/numbers";
import type { TableColumn } from "./DataTable";

type Value<T, Kind> = (record: T) => Kind | null | undefined;
type Options<T> = Partial<Omit<TableColumn<T>, "header" | "cell">>;

const NOTHING = <span className="text-fainter">—</span>;

/** Neither cut nor broken, on paper either. */
export const Code = ({ children }: { children: string }) => (
  <span className="whitespace-nowrap font-mono text-small tracking-[-0.02em] print:text-tiny">
    {children}
  </span>
);

/** By what a row is known: a text, or a `TwoLineCell`. */
export const nameColumn = <T,>(
  header: string,
  name: Value<T, ReactNode>,
  options?: Options<T>,
): TableColumn<T> => ({
  header,
  width: 250,
  grows: true,
  pinned: true,
  cell: (record) => {
    const shown = name(record) || NOTHING;
    if (typeof shown !== "string") return shown;
    return (
      <span className="font-semibold text-primary">
        <NameOnOneLine name={shown} />
      </span>
    );
  },
  ...options,
});

export const textColumn = <T,>(
  header: string,
  text: Value<T, ReactNode>,
  options?: Options<T>,
): TableColumn<T> => ({
  header,
  width: 160,
  grows: true,
  cell: (record) => text(record) || NOTHING,
  ...options,
});

/** The longest registration, a company's, has 21 letters. What else is longer may be cut. */
const LONGEST_CODE = 21;

/** The longest of all records' texts. It is looked for anew only in other records. */
export function longestOf<T>(text: Value<T, string>): (records: readonly T[]) => string {
  let known: readonly T[] | undefined;
  let longest = "";
  return (records) => {
    if (records === known) return longest;
    known = records;
    longest = "";
    for (const record of records) {
      const shown = text(record) ?? "";
      if (shown.length > longest.length) longest = shown;
    }
    return longest;
  };
}

/** Ids, registrations and phone numbers: what is compared letter by letter. */
export const codeColumn = <T,>(
  header: string,
  code: Value<T, string>,
  options?: Options<T>,
): TableColumn<T> => ({
  header,
  width: 140,
  longest: longestOf((record) => code(record)?.slice(0, LONGEST_CODE)),
  cell: (record) => {
    const shown = code(record);
    return shown ? <Code>{shown}</Code> : NOTHING;
  },
  ...options,
});

export const dateColumn = <T,>(header: string, date: Value<T, string>, options?: Options<T>) =>
  codeColumn<T>(
    header,
    (record) => {
      const day = date(record);
      return day && formatDateOnly(day);
    },
    // All are equally long.
    { width: 114, longest: undefined, ...options },
  );

export const badgeColumn = <T,>(
  header: string,
  text: Value<T, string>,
  variant: (record: T) => BadgeVariant,
  options?: Options<T>,
): TableColumn<T> => ({
  header,
  width: 120,
  cell: (record) => {
    const shown = text(record);
    if (!shown) return NOTHING;
    return (
      <Badge variant={variant(record)} className="max-w-full">
        <span className="truncate">{shown}</span>
      </Badge>
    );
  },
  ...options,
});

interface FigureOptions<T> extends Options<T> {
  /** Adds the figures of all records up, in the row of totals. */
  isSummed?: boolean;
}

/** No figure among these takes more room. To write thousands of them would take far longer. */
function widest(figures: readonly number[]): number {
  const largest = figures.reduce((most, figure) => Math.max(most, Math.abs(figure)), 0);
  const paise = figures.some((figure) => figure % 1) ? 0.25 : 0;
  return (Math.floor(largest) + paise) * (figures.some((figure) => figure < 0) ? -1 : 1);
}

function figureColumn<T>(
  header: string,
  figure: Value<T, number>,
  format: (figure: number) => string,
  { isSummed, ...options }: FigureOptions<T> = {},
): TableColumn<T> {
  const sum = (records: readonly T[]) => records.reduce((total, record) => total + (figure(record) ?? 0), 0);
  return {
    header,
    width: 110,
    numeric: true,
    longest: (records) => {
      const figures = records.map((record) => figure(record) ?? 0);
      return format(widest(isSummed ? [...figures, sum(records)] : figures));
    },
    cell: (record) => {
      const shown = figure(record);
      return shown == null ? NOTHING : <Code>{format(shown)}</Code>;
    },
    total: isSummed ? (records) => <Code>{format(sum(records))}</Code> : undefined,
    ...options,
  };
}

export const numberColumn = <T,>(header: string, number: Value<T, number>, options?: FigureOptions<T>) =>
  figureColumn(header, number, formatNumber, options);

/** In rupees. */
export const amountColumn = <T,>(
  header: string,
  amount: Value<T, number>,
  { form, ...options }: FigureOptions<T> & { form?: AmountForm } = {},
) => figureColumn(header, amount, (rupees) => formatAmount(rupees, form), { width: 140, ...options });
