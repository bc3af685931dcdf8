/** What Tab stops at. */
const STOP = ':is(a[href], button, input, select, textarea, [tabindex]):not(:disabled, [tabindex="-1"])';

/** Remembers where an element stands. Called later, it gives the element the focus or, when that is gone, what is nearest to its place. */
export function rememberPlace(element: Element | null): () => void {
  const around: Element[] = [];
  for (let place = element; place && place !== document.body; place = place.parentElement) around.push(place);
  return () => {
    for (const place of around.filter(({ isConnected }) => isConnected)) {
      const stop = place.matches(STOP) ? place : place.querySelector(STOP);
      if (stop instanceof HTMLElement) return stop.focus({ preventScroll: true });
    }
  };
}

/** A pressed button that is disabled while its change runs can't hold the focus, but still stands for it. */
let disabledHolder: Element | undefined;
document.addEventListener("focusout", ({ target }) => {
  disabledHolder = target instanceof Element && target.matches(":disabled") ? target : undefined;
});

/** What has the focus, or had it until it was disabled. */
export const focusHolder = () =>
  (document.activeElement === document.body && disabledHolder) || document.activeElement;
