import { cn } from "@/ui/kit/cn";
import type { TableColumn } from "@/ui/kit/tables/DataTable";

interface CardTableProps<T> {
  label: string;
  /** Columns have no fixed width. They are as wide as their contents. */
  columns: readonly Pick<TableColumn<T>, "header" | "cell" | "numeric">[];
  rows: readonly T[];
  /** The table takes the remaining height of its card, and scrolls inside. */
  fillHeight?: boolean;
}

/** A simple table for short lists, at the end of a card. */
export const CardTable = <T extends { id: string }>({
  label,
  columns,
  rows,
  fillHeight,
}: CardTableProps<T>) => (
  <section
    aria-label={label}
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll the table
    tabIndex={0}
    className={cn("overflow-auto -outline-offset-2", fillHeight && "min-h-44 flex-[1_1_0]")}
  >
    <table className="w-full border-separate border-spacing-0">
      <thead>
        <tr>
          {columns.map(({ header, numeric }) => (
            <th
              key={header}
              className={cn(
                CELL_CLASS,
                "sticky top-0 z-1 h-8 border-faint border-y bg-tint font-semibold text-[11.5px] text-subtle",
                numeric ? "text-right" : "text-left",
              )}
            >
              {header}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row) => (
          <tr key={row.id} className="group/row">
            {columns.map(({ header, cell, numeric }) => (
              <td
                key={header}
                className={cn(
                  CELL_CLASS,
                  "h-9 border-faintest border-b group-last/row:border-b-0 group-hover/row:bg-tint",
                  numeric && "text-right",
                )}
              >
                {cell(row)}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  </section>
);

const CELL_CLASS = "whitespace-nowrap px-3.5 narrow:px-2 narrow:first:pl-3.5 narrow:last:pr-3.5";
