import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";
import type { TableColumn } from "./DataTable";
import { RowsInSight } from "./RowsInSight";
import { useColumnPlaces } from "./useColumnPlaces";

interface BandTableProps<T> {
  label: string;
  columns: readonly TableColumn<T>[];
  rows: readonly T[];
  /** Below the headings, where there are no rows. */
  children?: ReactNode;
}

/**
 * A table from side to side of a band, as long as its rows. Only those near the ones in sight are drawn, but it prints
 * whole, with its headings on each page.
 */
export function BandTable<T extends { id: string }>({ label, columns, rows, children }: BandTableProps<T>) {
  const { places, narrowest } = useColumnPlaces(columns, rows);
  return (
    <section
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it sideways
      tabIndex={0}
      className="[container-type:inline-size] overflow-x-auto -outline-offset-2 print:overflow-visible"
    >
      <table
        aria-rowcount={rows.length + 1}
        className="w-full table-fixed border-separate border-spacing-0 print:min-w-0! print:table-auto"
        style={{ minWidth: narrowest }}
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
                style={index === columns.length - 1 ? undefined : { width: places[index].width }}
              >
                {column.header}
              </th>
            ))}
          </tr>
        </thead>
        <RowsInSight rows={rows} headRows={1} printsWhole className="*:break-inside-avoid">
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
        </RowsInSight>
      </table>
      {rows.length === 0 && children}
    </section>
  );
}

/** On paper nothing is cut, and cells wrap. */
const CELL =
  "truncate px-3.5 first:pl-5 narrow:first:pl-4 print:h-auto print:whitespace-normal print:px-1.5 print:py-1 print:text-tiny";
