import { type RefObject, useEffect } from "react";

/** Matches open menus, lists and dialogs. The WhatsApp view would cover them. */
const OVERLAY_SELECTOR = "[data-radix-popper-content-wrapper], [role=dialog], [role=alertdialog]";

/** Places the WhatsApp view over an element. While a menu or dialog is open, or without a user, the view is hidden. */
export function useWhatsAppPlacement(
  viewArea: RefObject<HTMLElement | null>,
  userId: string | undefined,
): void {
  useEffect(() => {
    const element = viewArea.current;
    if (!element || !userId) return;
    const { whatsapp } = window.api;

    let frame = 0;
    function updatePlacement() {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => {
        const { x, y, width, height } = element!.getBoundingClientRect();
        if (width === 0 || height === 0 || document.querySelector(OVERLAY_SELECTOR)) whatsapp.hide();
        else whatsapp.show(userId!, { x, y, width, height });
      });
    }
    const sizeObserver = new ResizeObserver(updatePlacement);
    sizeObserver.observe(element);
    // `subtree` is needed for the sidebar's flyout. All other menus and dialogs are direct children of the body.
    const overlayObserver = new MutationObserver(updatePlacement);
    overlayObserver.observe(document.body, { childList: true, subtree: true });
    window.addEventListener("resize", updatePlacement);
    updatePlacement();
    return () => {
      cancelAnimationFrame(frame);
      sizeObserver.disconnect();
      overlayObserver.disconnect();
      window.removeEventListener("resize", updatePlacement);
      whatsapp.hide();
    };
  }, [viewArea, userId]);
}
