import { FileSpreadsheet } from "lucide-react";
import type { ReactNode } from "react";
import { EmptyState } from "@/ui/kit/EmptyState";
import { type StatCardItem, StatCardStrip } from "@/ui/kit/StatCardStrip";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { QueryState } from "@/ui/records/QueryState";
import type { CsvFile } from "./ExportCsvButton";
import { fileTable, type ReportColumn } from "./reportColumns";

/** What a report's rows come from, and whether that is loaded. */
export interface Loaded<Row> {
  rows: readonly Row[];
  query: { data: unknown; error: unknown; isFetching: boolean; refetch: () => unknown };
  /** The figures above the rows, which may count more than these. */
  figures?: StatCardItem[];
}

export interface ShownReport {
  /** "Licenses — Active" is the report "Active" of the group "Licenses". */
  title: string;
  content: ReactNode;
  file: CsvFile;
  isLoaded: boolean;
}

/** `Asked` is what the user narrows it by: a year, or a range of days. Each loads something else. */
export interface Report<Asked = void> {
  useReport: (asked: Asked) => ShownReport;
}

interface ReportTableProps<Row extends { id: string }> extends Omit<Loaded<Row>, "figures"> {
  columns: ReportColumn<Row>[];
  /** What stands there without rows. */
  empty: { title: string; description: string };
  onRowClick?: (row: Row) => void;
  fillHeight?: boolean;
}

export const ReportTable = <Row extends { id: string }>({
  rows,
  query,
  empty,
  ...table
}: ReportTableProps<Row>) => (
  <DataTable
    {...table}
    data={rows}
    emptyState={
      <QueryState query={query} noun="report">
        <EmptyState icon={FileSpreadsheet} {...empty} />
      </QueryState>
    }
  />
);

export const ReportFigures = ({
  figures,
  query,
}: Pick<Loaded<unknown>, "query"> & { figures: StatCardItem[] }) => (
  <StatCardStrip
    items={query.data === undefined ? figures.map((card) => ({ ...card, value: "—" })) : figures}
  />
);

/** "DSC Register — Active" is saved as "DSC-Register-Active.csv". */
const fileNameOf = (title: string) => title.replaceAll(/[^A-Za-z0-9]+/g, "-");

interface Definition<Row extends { id: string }, Asked>
  extends Pick<ReportTableProps<Row>, "columns" | "empty" | "onRowClick"> {
  title: string;
  /** Without ".csv", where the title alone doesn't tell two files apart. */
  fileName?: (asked: Asked) => string;
  useRows: (asked: Asked) => Loaded<Row>;
  totals?: (rows: readonly Row[]) => ReactNode;
}

/** A report of one table: what is shown and what is exported come from the same columns. */
export const reportOf = <Row extends { id: string }, Asked = void>({
  title,
  fileName = () => fileNameOf(title),
  useRows,
  totals,
  ...table
}: Definition<Row, Asked>): Report<Asked> => ({
  useReport: (asked) => {
    const { rows, query, figures } = useRows(asked);
    return {
      title,
      isLoaded: query.data !== undefined,
      file: { name: `${fileName(asked)}.csv`, table: () => fileTable(table.columns, rows) },
      content: (
        <>
          {figures && <ReportFigures figures={figures} query={query} />}
          <ReportTable key={JSON.stringify(asked)} {...table} rows={rows} query={query} fillHeight />
          {rows.length > 0 && totals?.(rows)}
        </>
      ),
    };
  },
});
