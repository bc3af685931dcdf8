import { formatNumber } from "@/ui/kit/numbers";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { UnpagedTable } from "@/ui/kit/tables/UnpagedTable";

interface RecordsTableProps<T> {
  label: string;
  columns: readonly TableColumn<T>[];
  rows: readonly T[];
  /** The footer shows this number, but the table has no pages: it always contains all rows. */
  rowsPerPage: number;
  count: number;
}

export const RecordsTable = <T extends { id: string }>({
  rowsPerPage,
  count,
  ...table
}: RecordsTableProps<T>) => (
  <div className="overflow-hidden rounded-card border border-faint">
    <UnpagedTable {...table} />
    <footer className="flex h-10 items-center justify-end gap-4 px-3.5 text-small text-subtle">
      <span>Rows per page: {rowsPerPage}</span>
      <span>
        {count > 0 ? 1 : 0}-{formatNumber(count)} of {formatNumber(count)}
      </span>
    </footer>
  </div>
);
