import { type RefObject, useEffect } from "react";

/** Menus, lists and dialogs. The host's view would lie over them. */
const OVERLAY_SELECTOR = "[data-radix-popper-content-wrapper], [role=dialog], [role=alertdialog]";

/** Keeps the host's view over an element for as long as there is a user, and out of the way of all that opens. */
export function usePlacedView(place: RefObject<HTMLElement | null>, userId: string | undefined): void {
  useEffect(() => {
    const element = place.current;
    if (!element || !userId) return;
    const { whatsapp } = window.api;

    let frame = 0;
    function update() {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => {
        const { x, y, width, height } = element!.getBoundingClientRect();
        if (width === 0 || height === 0 || document.querySelector(OVERLAY_SELECTOR)) whatsapp.hide();
        else whatsapp.show(userId!, { x, y, width, height });
      });
    }
    const sizeObserver = new ResizeObserver(update);
    sizeObserver.observe(element);
    // Most of what opens over the screen is put right into the body, but the sidebar keeps its flyout.
    const overlayObserver = new MutationObserver(update);
    overlayObserver.observe(document.body, { childList: true, subtree: true });
    window.addEventListener("resize", update);
    update();
    return () => {
      cancelAnimationFrame(frame);
      sizeObserver.disconnect();
      overlayObserver.disconnect();
      window.removeEventListener("resize", update);
      whatsapp.hide();
    };
  }, [place, userId]);
}
