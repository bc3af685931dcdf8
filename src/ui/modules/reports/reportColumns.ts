import {
  amountColumn,
  badgeColumn,
  codeColumn,
  dateColumn,
  nameColumn,
  numberColumn,
  textColumn,
} from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";

type Cell = string | number;
/** A column with what the exported file has in it. Without that it is only shown. */
export type ReportColumn<Row> = TableColumn<Row> & { exported?: (row: Row) => Cell };

type Value<Row, Kind> = (row: Row) => Kind;
type Text<Row> = Value<Row, string | null | undefined>;

/** By what a row is known. */
export const name = <Row>(header: string, text: Text<Row>): ReportColumn<Row> => ({
  ...nameColumn(header, text),
  exported: (row) => text(row) ?? "",
});
export const words = <Row>(header: string, text: Text<Row>): ReportColumn<Row> => ({
  ...textColumn(header, text),
  exported: (row) => text(row) ?? "",
});
export const code = <Row>(header: string, text: Text<Row>): ReportColumn<Row> => ({
  ...codeColumn(header, text),
  exported: (row) => text(row) ?? "",
});
export const date = <Row>(header: string, day: Text<Row>): ReportColumn<Row> => ({
  ...dateColumn(header, day),
  exported: (row) => day(row) ?? "",
});
export const badge = <Row>(
  header: string,
  text: Value<Row, string>,
  variant: Parameters<typeof badgeColumn<Row>>[2],
): ReportColumn<Row> => ({ ...badgeColumn(header, text, variant), exported: text });
export const count = <Row>(header: string, number: Value<Row, number>): ReportColumn<Row> => ({
  ...numberColumn(header, number),
  exported: number,
});
/** In rupees, written without their form. */
export const amount = <Row>(
  header: string,
  rupees: Value<Row, number | null>,
  options?: Parameters<typeof amountColumn<Row>>[2],
): ReportColumn<Row> => ({
  ...amountColumn(header, rupees, options),
  exported: (row) => rupees(row) ?? "",
});

/** What a file holds of the rows, under its headings. */
export const fileTable = <Row>(columns: readonly ReportColumn<Row>[], rows: readonly Row[]): Cell[][] => {
  const exported = columns.flatMap(({ header, exported }) => (exported ? { header, exported } : []));
  return [
    exported.map(({ header }) => header),
    ...rows.map((row) => exported.map((column) => column.exported(row))),
  ];
};
