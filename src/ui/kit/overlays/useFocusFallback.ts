import { type FocusEvent, useLayoutEffect, useRef } from "react";

/**
 * For an element whose buttons may disappear: if the focused button is removed or disabled, the element from
 * `findFallback` gets the focus. The returned props belong to the element that contains the buttons.
 */
export function useFocusFallback(findFallback: () => HTMLElement | null | undefined) {
  const hasFocus = useRef(false);
  useLayoutEffect(() => {
    if (!hasFocus.current || document.activeElement !== document.body) return;
    // If the fallback is inside the element, `onFocus` sets this to true again.
    hasFocus.current = false;
    findFallback()?.focus({ preventScroll: true });
    if (document.activeElement === document.body) hasFocus.current = true;
  });
  return {
    onFocus: () => {
      hasFocus.current = true;
    },
    onBlur: ({ target }: FocusEvent) => {
      hasFocus.current = target.matches(":disabled");
    },
  };
}
