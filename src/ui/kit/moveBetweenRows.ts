import type { KeyboardEvent } from "react";

/**
 * Arrow keys move between the rows of a list, and Tab leaves it behind the last button of one: there may be thousands before
 * what one has opened. The list's outermost button takes the focus for the moment, and the browser goes on from there.
 */
export function moveBetweenRows(event: KeyboardEvent<HTMLElement>): void {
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
