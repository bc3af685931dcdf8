import { type KeyboardEvent, useLayoutEffect, useRef } from "react";
import { useWheelScrollX } from "./useWheelScrollX";

/** The button that a key leads to, among those that can be chosen. */
function neighbour(buttons: HTMLElement[], from: number, key: string) {
  if (key === "ArrowRight") return buttons[(from + 1) % buttons.length];
  if (key === "ArrowLeft") return buttons.at(from - 1);
  if (key === "Home") return buttons[0];
  if (key === "End") return buttons.at(-1);
}

/** The arrow keys move the focus alone: choosing may load a whole screen. */
function moveFocus(event: KeyboardEvent<HTMLElement>) {
  const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>("button:enabled")];
  const next = neighbour(buttons, buttons.indexOf(event.target as HTMLElement), event.key);
  if (!next) return;
  event.preventDefault();
  next.focus();
}

function bringIntoSight(button: Element, strip: Element) {
  const [seen, wanted] = [strip.getBoundingClientRect(), button.getBoundingClientRect()];
  if (wanted.left < seen.left) strip.scrollLeft -= seen.left - wanted.left;
  else if (wanted.right > seen.right) strip.scrollLeft += wanted.right - seen.right;
}

interface StripItem {
  id: string;
  disabled?: boolean;
}

/**
 * For buttons in a row of which one is active, and which scrolls where they don't fit: the active one stays in sight,
 * and all are one stop of the Tab key.
 */
export function useStrip(items: readonly StripItem[], activeId: string) {
  const strip = useRef<HTMLDivElement>(null);
  const active = useRef<HTMLButtonElement>(null);
  const scrollByWheel = useWheelScrollX();
  useLayoutEffect(() => scrollByWheel(strip.current), [scrollByWheel]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another item came to be the active one
  useLayoutEffect(() => {
    // It also looks when it begins.
    const resizing = new ResizeObserver(
      () => active.current && bringIntoSight(active.current, strip.current!),
    );
    resizing.observe(strip.current!);
    return () => resizing.disconnect();
  }, [activeId]);

  const enabled = items.filter(({ disabled }) => !disabled);
  const stop = enabled.find(({ id }) => id === activeId) ?? enabled[0];
  return {
    strip: { ref: strip, onKeyDown: moveFocus },
    button: (id: string) => ({
      ref: id === activeId ? active : undefined,
      tabIndex: id === stop?.id ? 0 : -1,
    }),
  };
}
