import type { ReactNode } from "react";
import { RowsInSight } from "./RowsInSight";

interface LongListProps<Row> {
  label: string;
  rows: readonly Row[];
  /** All are equally high. */
  children: (row: Row) => ReactNode;
}

/** Rows one below another, without heads or pages. It takes the height that its parent has left and scrolls inside. */
export const LongList = <Row extends { id: string }>({ label, rows, children }: LongListProps<Row>) => (
  <section
    aria-label={label}
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it, also where no row has a button to press
    tabIndex={0}
    className="min-h-0 flex-1 overflow-y-auto -outline-offset-2 [scrollbar-gutter:stable]"
  >
    <table aria-rowcount={rows.length} className="w-full table-fixed">
      <RowsInSight rows={rows} headRows={0}>
        {(row) => <td className="border-faintest border-b p-0">{children(row)}</td>}
      </RowsInSight>
    </table>
  </section>
);
