import type { ReactNode } from "react";
import { VirtualRows } from "./VirtualRows";

interface VirtualListProps<Row> {
  label: string;
  rows: readonly Row[];
  /** Renders a row. All rows must be equally high. */
  children: (row: Row) => ReactNode;
}

/**
 * A list without headings or pages. It takes the remaining height of its parent and scrolls inside. Only rows near the
 * visible ones are rendered.
 */
export const VirtualList = <Row extends { id: string }>({ label, rows, children }: VirtualListProps<Row>) => (
  <section
    aria-label={label}
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll the list, even without buttons in its rows
    tabIndex={0}
    className="min-h-0 flex-1 overflow-y-auto -outline-offset-2 [scrollbar-gutter:stable]"
  >
    <table aria-rowcount={rows.length} className="w-full table-fixed">
      <VirtualRows rows={rows} headerRowCount={0}>
        {(row) => <td className="border-faintest border-b p-0">{children(row)}</td>}
      </VirtualRows>
    </table>
  </section>
);
