import { cn } from "@/ui/kit/cn";
import type { TableColumn } from "./DataTable";
import { useColumnLayout } from "./useColumnLayout";
import { VirtualRows } from "./VirtualRows";

interface UnpagedTableProps<T> {
  label: string;
  columns: readonly TableColumn<T>[];
  rows: readonly T[];
  /** For keyboard users, each row must contain a button, which needs no `onClick`. */
  onRowClick?: (row: T) => void;
}

/** A table without pages. Only rows near the visible ones are rendered. */
export function UnpagedTable<T extends { id: string }>({
  label,
  columns,
  rows,
  onRowClick,
}: UnpagedTableProps<T>) {
  const { layouts, minWidth } = useColumnLayout(columns, rows);
  const cellClasses = (column: TableColumn<T>) =>
    cn("truncate px-2 first:pl-3.5", column.numeric && "text-right", column.pinned && "sticky left-0 z-1");

  return (
    <section
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll the table sideways
      tabIndex={0}
      className="[container-type:inline-size] overflow-x-auto -outline-offset-2"
    >
      <table
        aria-rowcount={rows.length + 1}
        className="w-full table-fixed border-separate border-spacing-0"
        style={{ minWidth }}
      >
        <thead>
          <tr aria-rowindex={1} className="h-9.5 text-left text-[11.5px] text-subtle">
            {columns.map((column, index) => (
              <th
                key={column.header}
                className={cn("border-faint border-b bg-tint font-semibold", cellClasses(column))}
                style={index === columns.length - 1 ? undefined : { width: layouts[index].width }}
              >
                {column.header}
              </th>
            ))}
          </tr>
        </thead>
        <VirtualRows rows={rows} headerRowCount={1} onRowClick={onRowClick}>
          {(row) =>
            columns.map((column) => (
              <td
                key={column.header}
                className={cn("h-12 border-faintest border-b bg-card", cellClasses(column))}
              >
                {column.cell(row)}
              </td>
            ))
          }
        </VirtualRows>
        {rows.length === 0 && (
          <tbody>
            <tr>
              <td colSpan={columns.length} className="h-16 border-faintest border-b text-faint">
                {/* Centres the text in the visible part of a wide table. */}
                <p className="sticky left-0 w-[100cqw] text-center">No rows</p>
              </td>
            </tr>
          </tbody>
        )}
      </table>
    </section>
  );
}
