import type { ReactNode } from "react";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";
import { formatDateOnly } from "@/ui/kit/dates";
import { type AmountForm, formatAmount, formatNumber } from "@/ui/kit/numbers";
import type { TableColumn } from "./DataTable";
import { NameOnOneLine } from "./NameOnOneLine";

type Value<T, Kind> = (record: T) => Kind | null | undefined;
type Options<T> = Partial<Omit<TableColumn<T>, "header" | "cell">>;

const NOTHING = <span className="text-fainter">—</span>;

const Code = ({ children }: { children: string }) => (
  <span className="font-mono text-small tracking-[-0.02em]">{children}</span>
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
  text: Value<T, string>,
  options?: Options<T>,
): TableColumn<T> => ({
  header,
  width: 160,
  grows: true,
  cell: (record) => text(record) || NOTHING,
  ...options,
});

/** Ids, registrations and phone numbers: what is compared letter by letter. */
export const codeColumn = <T,>(
  header: string,
  code: Value<T, string>,
  options?: Options<T>,
): TableColumn<T> => ({
  header,
  width: 140,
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
    { width: 114, ...options },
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
