import { type KeyboardEvent, useLayoutEffect, useRef, useState } from "react";

const CONTROLS = "a[href], button, input, select, textarea";

/** Leaves out the details below an open row, which can't be focused. */
const findFocusableRows = (body: HTMLTableSectionElement) =>
  [...body.rows].filter((row) => row.hasAttribute("tabindex"));

/**
 * Lets the arrow keys move between a table's rows. The Tab key stops at one row, then at its buttons, and then leaves
 * the table. If that row is removed, the next row takes its place. With another `page` object, the focus starts at the
 * first row again.
 */
export function useRowFocus(rows: readonly { id: string }[], page: object) {
  const body = useRef<HTMLTableSectionElement>(null);
  const [lastFocused, setLastFocused] = useState({ page, id: "", index: 0 });
  const { id: lastId, index: lastIndex } = lastFocused.page === page ? lastFocused : { id: "", index: 0 };
  const rowIndex = rows.findIndex(({ id }) => id === lastId);
  const current = rowIndex < 0 ? Math.min(lastIndex, rows.length - 1) : rowIndex;

  // Runs after each render, because the columns may render other buttons and fields.
  useLayoutEffect(() => {
    let index = -1;
    for (const row of body.current!.rows) {
      if (row.hasAttribute("tabindex")) index += 1;
      for (const control of row.querySelectorAll<HTMLElement>(CONTROLS)) {
        control.tabIndex = index === current ? 0 : -1;
      }
    }
  });

  return {
    body,
    /** The props of a table row. `keys` are handled only while the row itself has the focus, not one of its buttons. */
    getRowProps: (index: number, keys: Record<string, () => void>) => ({
      tabIndex: index === current ? 0 : -1,
      onFocus: () => setLastFocused({ page, id: rows[index].id, index }),
      onKeyDown: (event: KeyboardEvent<HTMLElement>) => {
        const row = event.currentTarget;
        if (event.target !== row) return;
        const all = findFocusableRows(body.current!);
        const neighbour = { ArrowUp: all[index - 1], ArrowDown: all[index + 1] }[event.key];
        if (neighbour) neighbour.focus();
        else if (event.key in keys) keys[event.key]();
        else return;
        event.preventDefault();
      },
    }),
  };
}
