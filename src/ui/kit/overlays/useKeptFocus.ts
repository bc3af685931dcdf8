import { type FocusEvent, useLayoutEffect, useRef } from "react";

/** For a part of the page whose buttons come and go: when the one with the focus is gone or disabled, the heir gets it. */
export function useKeptFocus(heir: () => HTMLElement | null | undefined) {
  const isHeld = useRef(false);
  useLayoutEffect(() => {
    if (!isHeld.current || document.activeElement !== document.body) return;
    // An heir within the part says so itself. With one elsewhere the focus has left.
    isHeld.current = false;
    heir()?.focus({ preventScroll: true });
    if (document.activeElement === document.body) isHeld.current = true;
  });
  return {
    onFocus: () => {
      isHeld.current = true;
    },
    onBlur: ({ target }: FocusEvent) => {
      isHeld.current = target.matches(":disabled");
    },
  };
}
