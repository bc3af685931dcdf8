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
