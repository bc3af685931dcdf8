/** What Tab stops at. */
const STOP = ':is(a[href], button, input, select, textarea, [tabindex]):not(:disabled, [tabindex="-1"])';
/**
 * Beyond these lies what one wasn't working on: the frame, or the screen below a dialog. A menu or list that closes gives
 * the focus back to its button by itself.
 */
const REGION = "main, [role=dialog], [role=alertdialog], [data-radix-popper-content-wrapper], body";

/** Whoever presses one key more, or a Space to scroll on, would do there what he didn't mean. A row may well open. */
const ACTS = "button:not([role=combobox], [role=tab], [aria-haspopup], [data-opens])";

const firstStop = (place: Element | undefined) => (place?.matches(STOP) ? place : place?.querySelector(STOP));

/** Gives the focus to a part of the page where keys do nothing, and Tab goes on. */
function standAt(place: HTMLElement) {
  place.tabIndex = -1;
  place.addEventListener("blur", () => place.removeAttribute("tabindex"), { once: true });
  place.focus({ preventScroll: true });
}

/** Each modal's panel, with what gives the focus back to where it was before. */
export const cameFrom = new WeakMap<Element, () => void>();

/** Where the focus goes back to. A menu or list is closed by then: its button stands in for it. */
function openerFor(focused: Element | null): Element | null {
  const layer = focused?.closest("[data-radix-popper-content-wrapper]")?.firstElementChild;
  return layer ? openerFor(document.querySelector(`[aria-controls="${CSS.escape(layer.id)}"]`)) : focused;
}

/** Remembers where an element stands. Called later, it gives the element the focus or, when that is gone, what is nearest to its place. */
export function rememberPlace(focused: Element | null): () => void {
  const element = openerFor(focused);
  const around: { place: Element; parent: Element; index: number }[] = [];
  let region = element;
  while (region && !region.matches(REGION)) {
    const parent: Element | null = region.parentElement;
    if (parent) around.push({ place: region, parent, index: [...parent.children].indexOf(region) });
    region = parent;
  }
  return () => {
    let closest: Element | undefined;
    for (const { place, parent, index } of around) {
      if (!parent.isConnected) continue;
      // What followed it has moved up to its place.
      const nearest = place.isConnected ? place : (parent.children[index] ?? parent.lastElementChild);
      const stop = nearest && firstStop(nearest);
      if (nearest !== stop && nearest?.checkVisibility() && !nearest.matches(":disabled"))
        closest ??= nearest;
      if (!(stop instanceof HTMLElement)) continue;
      if (stop === element || !stop.matches(ACTS)) return stop.focus({ preventScroll: true });
      // In a table, Tab goes on in the next row, not in the first.
      return standAt((closest ?? parent) as HTMLElement);
    }
    if (region instanceof HTMLElement && region.isConnected) region.focus({ preventScroll: true });
    // The palette closes as what was chosen in it opens a question.
    else if (region) cameFrom.get(region)?.();
  };
}

/** What had the focus last, while nothing has it. */
let lost:
  | { element: Element; region: Element | null; wasDisabled: boolean; giveBack: () => void }
  | undefined;

/**
 * A pressed button that vanishes leaves the focus to what is nearest, and one that is disabled while its change runs gets
 * it back. Else whoever works by keyboard would be nowhere.
 */
function settle(): void {
  if (!lost || document.activeElement !== document.body) return;
  const { element, wasDisabled, giveBack } = lost;
  if (element.isConnected && element.matches(":disabled")) return;
  lost = undefined;
  if (!element.isConnected || wasDisabled) giveBack();
}

new MutationObserver(() => {
  if (!lost) return;
  // Keys come before timers: whoever types on at once where he pressed a button would lose the first letters. And a
  // dialog would take the focus itself, so that Tab began at its top.
  if (lost.region?.isConnected && !lost.element.isConnected) settle();
  // A screen or a dialog that gives the focus to something of its own has done so by then.
  else setTimeout(settle);
}).observe(document.body, { subtree: true, childList: true, attributeFilter: ["disabled"] });

document.addEventListener("focusout", ({ target }) => {
  if (!(target instanceof Element)) return;
  lost = {
    element: target,
    region: target.closest(REGION),
    wasDisabled: target.matches(":disabled"),
    giveBack: rememberPlace(target),
  };
  setTimeout(settle);
});
document.addEventListener("focusin", () => {
  lost = undefined;
});

/** What has the focus, or had it until it was disabled. */
export const focusHolder = () =>
  (document.activeElement === document.body && lost?.wasDisabled && lost.element) || document.activeElement;
