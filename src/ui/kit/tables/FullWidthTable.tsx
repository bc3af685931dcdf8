import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";
import type { TableColumn } from "./DataTable";
import { useColumnLayout } from "./useColumnLayout";
import { VirtualRows } from "./VirtualRows";

interface FullWidthTableProps<T> {
  label: string;
  columns: readonly TableColumn<T>[];
  rows: readonly T[];
  /** Shown below the headings if there are no rows. */
  children?: ReactNode;
}

/**
 * A table without a border, for the full width of a section. Only rows near the visible ones are rendered, but all of
 * them are printed, with the headings on each page.
 */
export function FullWidthTable<T extends { id: string }>({
  label,
  columns,
  rows,
  children,
}: FullWidthTableProps<T>) {
  const { layouts, minWidth } = useColumnLayout(columns, rows);
  return (
    <section
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll the table sideways
      tabIndex={0}
      className="[container-type:inline-size] overflow-x-auto -outline-offset-2 print:overflow-visible"
    >
      <table
        aria-rowcount={rows.length + 1}
        className="w-full table-fixed border-separate border-spacing-0 print:min-w-0! print:table-auto"
        style={{ minWidth }}
      >
        <thead>
          <tr aria-rowindex={1}>
            {columns.map((column, index) => (
              <th
                key={column.header}
                className={cn(
                  CELL,
                  "h-9.5 print:w-auto! border-faint border-y bg-tint text-left font-semibold text-[11.5px] text-subtle",
                )}
                style={index === columns.length - 1 ? undefined : { width: layouts[index].width }}
              >
                {column.header}
              </th>
            ))}
          </tr>
        </thead>
        <VirtualRows rows={rows} headerRowCount={1} printsAllRows className="*:break-inside-avoid">
          {(row) =>
            columns.map((column) => (
              <td
                key={column.header}
                className={cn(
                  CELL,
                  "h-12 border-faintest border-b group-last/row:border-b-0 group-hover/row:bg-tint",
                )}
              >
                {column.cell(row)}
              </td>
            ))
          }
        </VirtualRows>
      </table>
      {rows.length === 0 && children}
    </section>
  );
}

/** In print, long texts wrap instead of being truncated. */
const CELL =
  "truncate px-3.5 first:pl-5 narrow:first:pl-4 print:h-auto print:whitespace-normal print:px-1.5 print:py-1 print:text-tiny";
