import { cn } from "@/ui/kit/cn";
import type { TableColumn } from "./DataTable";
import { RowsInSight } from "./RowsInSight";
import { useColumnPlaces } from "./useColumnPlaces";

interface WholeTableProps<T> {
  label: string;
  columns: readonly TableColumn<T>[];
  rows: readonly T[];
  /** Each row then holds a button without an action of its own, for the keys. */
  onRowClick?: (row: T) => void;
}

/** A table without pages. Of its rows only those near the ones in sight are drawn. */
export function WholeTable<T extends { id: string }>({
  label,
  columns,
  rows,
  onRowClick,
}: WholeTableProps<T>) {
  const { places, narrowest } = useColumnPlaces(columns, rows);
  const look = (column: TableColumn<T>) =>
    cn("truncate px-2 first:pl-3.5", column.numeric && "text-right", column.pinned && "sticky left-0 z-1");

  return (
    <section
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it sideways
      tabIndex={0}
      className="[container-type:inline-size] overflow-x-auto -outline-offset-2"
    >
      <table
        aria-rowcount={rows.length + 1}
        className="w-full table-fixed border-separate border-spacing-0"
        style={{ minWidth: narrowest }}
      >
        <thead>
          <tr aria-rowindex={1} className="h-9.5 text-left text-[11.5px] text-subtle">
            {columns.map((column, index) => (
              <th
                key={column.header}
                className={cn("border-faint border-b bg-tint font-semibold", look(column))}
                style={index === columns.length - 1 ? undefined : { width: places[index].width }}
              >
                {column.header}
              </th>
            ))}
          </tr>
        </thead>
        <RowsInSight rows={rows} headRows={1} onRowClick={onRowClick}>
          {(row) =>
            columns.map((column) => (
              <td key={column.header} className={cn("h-12 border-faintest border-b bg-card", look(column))}>
                {column.cell(row)}
              </td>
            ))
          }
        </RowsInSight>
        {rows.length === 0 && (
          <tbody>
            <tr>
              <td colSpan={columns.length} className="h-16 border-faintest border-b text-faint">
                {/* In the middle of what is in sight, however wide the table is. */}
                <p className="sticky left-0 w-[100cqw] text-center">No rows</p>
              </td>
            </tr>
          </tbody>
        )}
      </table>
    </section>
  );
}
