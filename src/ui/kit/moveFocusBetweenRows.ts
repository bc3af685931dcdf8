import type { KeyboardEvent } from "react";

/**
 * Lets the arrow keys move between the rows of a list. After the last button of a row, the Tab key leaves the list,
 * because thousands of rows may follow. To do so, this function focuses the last button of the list (with Shift, the
 * first one), and the browser then moves the focus on from there.
 */
export function moveFocusBetweenRows(event: KeyboardEvent<HTMLElement>): void {
  const { key, shiftKey, currentTarget: list } = event;
  const row = (event.target as Element).closest("tr, li");
  if (!row) return;
  const neighbour = { ArrowUp: row.previousElementSibling, ArrowDown: row.nextElementSibling }[key];
  const next = neighbour?.querySelector("button");
  if (next) {
    event.preventDefault();
    next.focus();
  }
  const outermost = (place: Element) => {
    const buttons = place.querySelectorAll("button");
    return buttons[shiftKey ? 0 : buttons.length - 1];
  };
  if (key === "Tab" && event.target === outermost(row)) outermost(list).focus({ preventScroll: true });
}
