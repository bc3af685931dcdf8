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

type ExportValue = string | number;
/** A column without `getExportValue` is shown, but not exported. */
export type ReportColumn<Row> = TableColumn<Row> & { getExportValue?: (row: Row) => ExportValue };

type CellValue<Row, Kind> = (row: Row) => Kind;
type CellText<Row> = CellValue<Row, string | null | undefined>;

/** The column with the row's name. */
export const reportNameColumn = <Row>(header: string, text: CellText<Row>): ReportColumn<Row> => ({
  ...nameColumn(header, text),
  getExportValue: (row) => text(row) ?? "",
});
export const reportTextColumn = <Row>(header: string, text: CellText<Row>): ReportColumn<Row> => ({
  ...textColumn(header, text),
  getExportValue: (row) => text(row) ?? "",
});
export const reportCodeColumn = <Row>(header: string, text: CellText<Row>): ReportColumn<Row> => ({
  ...codeColumn(header, text),
  getExportValue: (row) => text(row) ?? "",
});
export const reportDateColumn = <Row>(header: string, day: CellText<Row>): ReportColumn<Row> => ({
  ...dateColumn(header, day),
  getExportValue: (row) => day(row) ?? "",
});
export const reportBadgeColumn = <Row>(
  header: string,
  text: CellValue<Row, string>,
  variant: Parameters<typeof badgeColumn<Row>>[2],
): ReportColumn<Row> => ({ ...badgeColumn(header, text, variant), getExportValue: text });
export const reportNumberColumn = <Row>(
  header: string,
  number: CellValue<Row, number>,
): ReportColumn<Row> => ({
  ...numberColumn(header, number),
  getExportValue: number,
});
/** An amount in rupees. It is exported as a plain number. */
export const reportAmountColumn = <Row>(
  header: string,
  rupees: CellValue<Row, number | null>,
  options?: Parameters<typeof amountColumn<Row>>[2],
): ReportColumn<Row> => ({
  ...amountColumn(header, rupees, options),
  getExportValue: (row) => rupees(row) ?? "",
});

/** Returns the values for the exported file. The first row contains the headings. */
export const toExportRows = <Row>(
  columns: readonly ReportColumn<Row>[],
  rows: readonly Row[],
): ExportValue[][] => {
  const exportedColumns = columns.flatMap(({ header, getExportValue }) =>
    getExportValue ? { header, getExportValue } : [],
  );
  return [
    exportedColumns.map(({ header }) => header),
    ...rows.map((row) => exportedColumns.map((column) => column.getExportValue(row))),
  ];
};
