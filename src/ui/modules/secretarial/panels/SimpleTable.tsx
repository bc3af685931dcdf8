import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";

export interface SimpleColumn<Row> {
  header: string;
  cell: (row: Row, index: number) => ReactNode;
  /** Aligns numbers to the right, in a monospaced font. */
  numeric?: boolean;
  /** Whether the column has a monospaced font, as dates and codes do. */
  mono?: boolean;
  /** The cell in the row of totals. */
  total?: ReactNode;
}

interface SimpleTableProps<Row> {
  label: string;
  columns: readonly SimpleColumn<Row>[];
  rows: readonly Row[];
  /** Whether the table is inside an expanded row of another table. */
  isNested?: boolean;
}

/** A table for a few rows. It shows all of them at once, and they can't be clicked. */
export function SimpleTable<Row>({ label, columns, rows, isNested }: SimpleTableProps<Row>) {
  const cellClass = ({ numeric }: SimpleColumn<Row>) =>
    cn("border-b px-2.5 first:pl-3.5", isNested ? "h-8" : "h-9", numeric && "text-right");
  return (
    <section
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it sideways
      tabIndex={0}
      className={cn(
        "overflow-x-auto -outline-offset-2",
        !isNested && "rounded-card border border-faint bg-card shadow-card",
      )}
    >
      <table className="w-full border-separate border-spacing-0">
        <thead>
          <tr>
            {columns.map((column) => (
              <th
                key={column.header}
                className={cn(
                  cellClass(column),
                  "border-faint py-1 text-left align-bottom font-semibold text-[11.5px] text-subtle leading-4",
                  !isNested && "bg-tint",
                )}
              >
                {column.header}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two rows may be equal
            <tr key={index} className="group/row">
              {columns.map((column) => (
                <td
                  key={column.header}
                  className={cn(
                    cellClass(column),
                    "whitespace-nowrap border-faintest group-last/row:border-b-0",
                    (column.numeric || column.mono) && "font-mono text-small tracking-[-0.02em]",
                  )}
                >
                  {column.cell(row, index)}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
        {columns.some(({ total }) => total !== undefined) && (
          <tfoot>
            <tr>
              {columns.map((column) => (
                <td
                  key={column.header}
                  className={cn(
                    cellClass(column),
                    "border-faint border-t border-b-0 bg-tint font-semibold text-primary",
                    column.numeric && "font-mono text-small tracking-[-0.02em]",
                  )}
                >
                  {column.total}
                </td>
              ))}
            </tr>
          </tfoot>
        )}
      </table>
    </section>
  );
}
