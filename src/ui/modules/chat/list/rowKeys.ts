import type { KeyboardEvent } from "react";

/**
 * Arrow keys move between a table's rows, and Tab leaves it behind the last button of one: there may be thousands before
 * the open conversation. The table and its foot take the focus for the moment, and the browser goes on from there.
 */
export function moveBetweenRows(event: KeyboardEvent<HTMLTableElement>): void {
  const { key, shiftKey, currentTarget: table } = event;
  const row = (event.target as Element).closest("tr");
  if (!row) return;
  const neighbour = { ArrowUp: row.previousElementSibling, ArrowDown: row.nextElementSibling }[key];
  const next = neighbour?.querySelector("button");
  if (next) {
    event.preventDefault();
    next.focus();
  }
  const buttons = row.querySelectorAll("button");
  const isLeaving = key === "Tab" && event.target === buttons[shiftKey ? 0 : buttons.length - 1];
  if (isLeaving) (shiftKey ? table : table.tFoot!).focus({ preventScroll: true });
}
