/** Selects the elements that the Tab key reaches. */
const TABBABLE = ':is(a[href], button, input, select, textarea, [tabindex]):not(:disabled, [tabindex="-1"])';
/** The focus is restored within one of these regions only: a screen, a dialog or a popup. */
const FOCUS_REGION = "main, [role=dialog], [role=alertdialog], [data-radix-popper-content-wrapper], body";

/**
 * Selects buttons that change something immediately. They never get the focus automatically, because the user's next
 * key press could trigger them. Buttons with `data-opens` only open a record.
 */
const ACTION_BUTTON = "button:not([role=combobox], [role=tab], [aria-haspopup], [data-opens])";

const findTabbable = (element: Element | undefined) =>
  element?.matches(TABBABLE) ? element : element?.querySelector(TABBABLE);

/** Focuses an element in which keys trigger nothing. The Tab key continues from there. */
function focusContainer(container: HTMLElement) {
  container.tabIndex = -1;
  container.addEventListener("blur", () => container.removeAttribute("tabindex"), { once: true });
  container.focus({ preventScroll: true });
}

/** Functions that return the focus to where it was before a modal opened, by the modal's panel. */
export const focusRestorers = new WeakMap<Element, () => void>();

/**
 * Returns the element that gets the focus back. If the focused element is in a menu or list, which will be closed by
 * then, this is the button that opened it.
 */
function findReturnElement(focused: Element | null): Element | null {
  const popup = focused?.closest("[data-radix-popper-content-wrapper]")?.firstElementChild;
  return popup
    ? findReturnElement(document.querySelector(`[aria-controls="${CSS.escape(popup.id)}"]`))
    : focused;
}

/**
 * Remembers the position of an element. The returned function focuses the element or, if it has been removed, the
 * nearest one.
 */
export function createFocusRestorer(focused: Element | null): () => void {
  const element = findReturnElement(focused);
  const ancestors: { node: Element; parent: Element; index: number }[] = [];
  let region = element;
  while (region && !region.matches(FOCUS_REGION)) {
    const parent: Element | null = region.parentElement;
    if (parent) ancestors.push({ node: region, parent, index: [...parent.children].indexOf(region) });
    region = parent;
  }
  return () => {
    let closestVisible: Element | undefined;
    for (const { node, parent, index } of ancestors) {
      if (!parent.isConnected) continue;
      // If the element was removed, the next element now has its index.
      const nearest = node.isConnected ? node : (parent.children[index] ?? parent.lastElementChild);
      const tabbable = nearest && findTabbable(nearest);
      if (nearest !== tabbable && nearest?.checkVisibility() && !nearest.matches(":disabled"))
        closestVisible ??= nearest;
      if (!(tabbable instanceof HTMLElement)) continue;
      if (tabbable === element || !tabbable.matches(ACTION_BUTTON))
        return tabbable.focus({ preventScroll: true });
      // In a table, Tab then continues in the next row instead of the first one.
      return focusContainer((closestVisible ?? parent) as HTMLElement);
    }
    if (region instanceof HTMLElement && region.isConnected) region.focus({ preventScroll: true });
    // The dialog that contained the element is closed too, such as the command palette. The focus returns to where it
    // was before that dialog opened.
    else if (region) focusRestorers.get(region)?.();
  };
}

/** The element that had the focus last. Undefined while an element has the focus. */
let lostFocus:
  | { element: Element; region: Element | null; wasDisabled: boolean; restoreFocus: () => void }
  | undefined;

/**
 * For keyboard users: when a clicked button is removed, focuses the nearest element. When a button was disabled during
 * its request, focuses it again afterwards.
 */
function restoreLostFocus(): void {
  if (!lostFocus || document.activeElement !== document.body) return;
  const { element, wasDisabled, restoreFocus } = lostFocus;
  if (element.isConnected && element.matches(":disabled")) return;
  lostFocus = undefined;
  if (!element.isConnected || wasDisabled) restoreFocus();
}

new MutationObserver(() => {
  if (!lostFocus) return;
  // After a button was removed, the focus must move immediately. With a timer, the next keys would be lost, and a
  // dialog would focus itself, so that Tab would start at its top.
  if (lostFocus.region?.isConnected && !lostFocus.element.isConnected) restoreLostFocus();
  // Waits, because a new screen or dialog may focus one of its own elements.
  else setTimeout(restoreLostFocus);
}).observe(document.body, { subtree: true, childList: true, attributeFilter: ["disabled"] });

document.addEventListener("focusout", ({ target }) => {
  if (!(target instanceof Element)) return;
  lostFocus = {
    element: target,
    region: target.closest(FOCUS_REGION),
    wasDisabled: target.matches(":disabled"),
    restoreFocus: createFocusRestorer(target),
  };
  setTimeout(restoreLostFocus);
});
document.addEventListener("focusin", () => {
  lostFocus = undefined;
});

/** Returns the focused element, or the one that lost the focus because it was disabled. */
export const getFocusedElement = () =>
  (document.activeElement === document.body && lostFocus?.wasDisabled && lostFocus.element) ||
  document.activeElement;
