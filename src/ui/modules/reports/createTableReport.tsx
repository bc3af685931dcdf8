import { FileSpreadsheet } from "lucide-react";
import type { ReactNode } from "react";
import { EmptyState } from "@/ui/kit/EmptyState";
import { type StatCardItem, StatCardStrip } from "@/ui/kit/StatCardStrip";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { QueryState } from "@/ui/records/QueryState";
import type { CsvFile } from "./ExportCsvButton";
import { type ReportColumn, toExportRows } from "./reportColumns";

export interface ReportData<Row> {
  rows: readonly Row[];
  query: { data: unknown; error: unknown; isFetching: boolean; refetch: () => unknown };
  /** The figures above the table. They may also count records that have no row in it. */
  figures?: StatCardItem[];
}

export interface RenderedReport {
  /** "Licenses — Active" is the report "Active" of the group "Licenses". */
  title: string;
  content: ReactNode;
  file: CsvFile;
  isLoaded: boolean;
}

/** `Filter` is what the user can select for the report, such as a date range. */
export interface Report<Filter = void> {
  useReport: (filter: Filter) => RenderedReport;
}

interface ReportTableProps<Row extends { id: string }> extends Omit<ReportData<Row>, "figures"> {
  columns: ReportColumn<Row>[];
  /** Shown if there are no rows. */
  emptyText: { title: string; description: string };
  onRowClick?: (row: Row) => void;
  fillHeight?: boolean;
}

export const ReportTable = <Row extends { id: string }>({
  rows,
  query,
  emptyText,
  ...table
}: ReportTableProps<Row>) => (
  <DataTable
    {...table}
    data={rows}
    emptyState={
      <QueryState query={query} noun="report">
        <EmptyState icon={FileSpreadsheet} {...emptyText} />
      </QueryState>
    }
  />
);

export const ReportFigures = ({
  figures,
  query,
}: Pick<ReportData<unknown>, "query"> & { figures: StatCardItem[] }) => (
  <StatCardStrip
    items={query.data === undefined ? figures.map((card) => ({ ...card, value: "—" })) : figures}
  />
);

/** "DSC-Register-Active" for "DSC Register — Active". */
const toFileName = (title: string) => title.replaceAll(/[^A-Za-z0-9]+/g, "-");

interface ReportDefinition<Row extends { id: string }, Filter>
  extends Pick<ReportTableProps<Row>, "columns" | "emptyText" | "onRowClick"> {
  title: string;
  /** The name of the exported file, without ".csv". By default, it is made from the title. */
  fileName?: (filter: Filter) => string;
  useRows: (filter: Filter) => ReportData<Row>;
  totals?: (rows: readonly Row[]) => ReactNode;
}

/** Creates a report that consists of one table. The columns also define the exported file. */
export const createTableReport = <Row extends { id: string }, Filter = void>({
  title,
  fileName = () => toFileName(title),
  useRows,
  totals,
  ...table
}: ReportDefinition<Row, Filter>): Report<Filter> => ({
  useReport: (filter) => {
    const { rows, query, figures } = useRows(filter);
    return {
      title,
      isLoaded: query.data !== undefined,
      file: { name: `${fileName(filter)}.csv`, getRows: () => toExportRows(table.columns, rows) },
      content: (
        <>
          {figures && <ReportFigures figures={figures} query={query} />}
          <ReportTable key={JSON.stringify(filter)} {...table} rows={rows} query={query} fillHeight />
          {rows.length > 0 && totals?.(rows)}
        </>
      ),
    };
  },
});
