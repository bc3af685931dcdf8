import { type KeyboardEvent, useLayoutEffect, useRef, useState } from "react";

const CONTROLS = "a[href], button, input, select, textarea";

/** What stands below an open row is no row by itself. */
const rowsOf = (body: HTMLTableSectionElement) =>
  [...body.rows].filter((row) => row.hasAttribute("tabindex"));

/**
 * Arrow keys move between a table's rows. Tab stops at one of them only, goes on to the buttons in it, and then leaves
 * the table. When that row is gone, the one that follows it takes its place. Each page begins with its first.
 */
export function useRowFocus(rows: readonly { id: string }[], page: object) {
  const body = useRef<HTMLTableSectionElement>(null);
  const [last, setLast] = useState({ page, id: "", index: 0 });
  const { id: lastId, index: lastIndex } = last.page === page ? last : { id: "", index: 0 };
  const found = rows.findIndex(({ id }) => id === lastId);
  const current = found < 0 ? Math.min(lastIndex, rows.length - 1) : found;

  // The controls come from whatever the columns draw.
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
    /** What a row is given to take part. The keys act while it has the focus itself. */
    row: (index: number, keys: Record<string, () => void>) => ({
      tabIndex: index === current ? 0 : -1,
      onFocus: () => setLast({ page, id: rows[index].id, index }),
      onKeyDown: (event: KeyboardEvent<HTMLElement>) => {
        const row = event.currentTarget;
        if (event.target !== row) return;
        const all = rowsOf(body.current!);
        const neighbour = { ArrowUp: all[index - 1], ArrowDown: all[index + 1] }[event.key];
        if (neighbour) neighbour.focus();
        else if (event.key in keys) keys[event.key]();
        else return;
        event.preventDefault();
      },
    }),
  };
}
