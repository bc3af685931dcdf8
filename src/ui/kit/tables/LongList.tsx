import { type ReactNode, useRef } from "react";
import { useKeptFocus } from "@/ui/kit/overlays/useKeptFocus";
import { RowsInSight } from "./RowsInSight";

interface LongListProps<Row> {
  label: string;
  rows: readonly Row[];
  /** All are equally high. */
  children: (row: Row) => ReactNode;
}

/**
 * Rows one below another, without heads or pages. It takes the height that its parent has left and scrolls inside. The
 * focus of a row that goes by a key stays at its place.
 */
export function LongList<Row extends { id: string }>({ label, rows, children }: LongListProps<Row>) {
  const table = useRef<HTMLTableElement>(null);
  const place = useRef(0);
  const keptFocus = useKeptFocus(
    () =>
      table.current?.querySelector<HTMLElement>(
        `[aria-rowindex="${Math.min(place.current, rows.length)}"] button:enabled`,
      ) ?? table.current?.parentElement,
  );
  return (
    <section
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it, also where no row has a button to press
      tabIndex={0}
      className="min-h-0 flex-1 overflow-y-auto -outline-offset-2 [scrollbar-gutter:stable]"
      onFocusCapture={({ target }) => {
        place.current = Number(target.closest("tr")?.ariaRowIndex);
      }}
      onClickCapture={({ detail }) => {
        // By mouse: no ring would show which of the next row's buttons a Space to scroll on presses.
        if (detail > 0) place.current = 0;
      }}
      {...keptFocus}
    >
      <table ref={table} aria-rowcount={rows.length} className="w-full table-fixed">
        <RowsInSight rows={rows} headRows={0}>
          {(row) => <td className="border-faintest border-b p-0">{children(row)}</td>}
        </RowsInSight>
      </table>
    </section>
  );
}
