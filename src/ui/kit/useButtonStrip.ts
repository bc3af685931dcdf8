import { type KeyboardEvent, useLayoutEffect, useRef } from "react";
import { useWheelScrollX } from "./useWheelScrollX";

/** Returns the button that a key moves the focus to, or undefined for other keys. */
function findNextButton(buttons: HTMLElement[], from: number, key: string) {
  if (key === "ArrowRight") return buttons[(from + 1) % buttons.length];
  if (key === "ArrowLeft") return buttons.at(from - 1);
  if (key === "Home") return buttons[0];
  if (key === "End") return buttons.at(-1);
}

/** Only moves the focus. It doesn't click the button, because this may load a whole screen. */
function moveFocusByKey(event: KeyboardEvent<HTMLElement>) {
  const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>("button:enabled")];
  const next = findNextButton(buttons, buttons.indexOf(event.target as HTMLElement), event.key);
  if (!next) return;
  event.preventDefault();
  next.focus();
}

function scrollToButton(button: Element, strip: Element) {
  const [seen, wanted] = [strip.getBoundingClientRect(), button.getBoundingClientRect()];
  if (wanted.left < seen.left) strip.scrollLeft -= seen.left - wanted.left;
  else if (wanted.right > seen.right) strip.scrollLeft += wanted.right - seen.right;
}

interface StripItem {
  id: string;
  disabled?: boolean;
}

/**
 * For a row of buttons, such as tabs, of which one is active. If there isn't enough space, the row scrolls, and the
 * active button stays visible. The Tab key stops only once in the row.
 */
export function useButtonStrip(items: readonly StripItem[], activeId: string) {
  const strip = useRef<HTMLDivElement>(null);
  const active = useRef<HTMLButtonElement>(null);
  const scrollByWheel = useWheelScrollX();
  useLayoutEffect(() => scrollByWheel(strip.current), [scrollByWheel]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again when another item becomes active
  useLayoutEffect(() => {
    // The observer also calls this when it starts.
    const resizing = new ResizeObserver(
      () => active.current && scrollToButton(active.current, strip.current!),
    );
    resizing.observe(strip.current!);
    return () => resizing.disconnect();
  }, [activeId]);

  const enabled = items.filter(({ disabled }) => !disabled);
  const tabStop = enabled.find(({ id }) => id === activeId) ?? enabled[0];
  return {
    stripProps: { ref: strip, onKeyDown: moveFocusByKey },
    getButtonProps: (id: string) => ({
      ref: id === activeId ? active : undefined,
      tabIndex: id === tabStop?.id ? 0 : -1,
    }),
  };
}
