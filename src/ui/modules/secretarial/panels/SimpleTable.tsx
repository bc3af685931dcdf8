import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";

export interface SimpleColumn<Row> {
  header: string;
  cell: (row: Row, index: number) => ReactNode;
  /** Stands at the right, digit under digit. */
  numeric?: boolean;
  /** For dates and codes. */
  mono?: boolean;
  /** What the last line says of all rows. */
  total?: ReactNode;
}

interface SimpleTableProps<Row> {
  label: string;
  columns: readonly SimpleColumn<Row>[];
  rows: readonly Row[];
  /** It stands inside another table's open row. */
  isInRow?: boolean;
}

/** A few figures at one look: no pages, and nothing to press but what its cells hold. */
export function SimpleTable<Row>({ label, columns, rows, isInRow }: SimpleTableProps<Row>) {
  const look = ({ numeric }: SimpleColumn<Row>) =>
    cn("border-b px-2.5 first:pl-3.5", isInRow ? "h-8" : "h-9", numeric && "text-right");
  return (
    <section
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it sideways
      tabIndex={0}
      className={cn(
        "overflow-x-auto -outline-offset-2",
        !isInRow && "rounded-card border border-faint bg-card shadow-card",
      )}
    >
      <table className="w-full border-separate border-spacing-0">
        <thead>
          <tr>
            {columns.map((column) => (
              <th
                key={column.header}
                className={cn(
                  look(column),
                  "border-faint py-1 text-left align-bottom font-semibold text-[11.5px] text-subtle leading-4",
                  !isInRow && "bg-tint",
                )}
              >
                {column.header}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same
            <tr key={index} className="group/row">
              {columns.map((column) => (
                <td
                  key={column.header}
                  className={cn(
                    look(column),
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
                    look(column),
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
