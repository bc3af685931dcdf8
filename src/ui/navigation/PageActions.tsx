import type { ReactNode } from "react";
import { createPortal } from "react-dom";
import { create } from "zustand";

interface PageActionsSlot {
  el: HTMLElement | null;
  setEl: (el: HTMLElement | null) => void;
}

/**
 * The element in the page header that contains the screen's own buttons. It's null unless a module's main screen is
 * open, such as the list of clients.
 */
export const usePageActionsSlot = create<PageActionsSlot>()((set) => ({
  el: null,
  setEl: (el) => set({ el }),
}));

/** Shows the buttons of a module's main screen beside the screen's heading. */
export function PageActions({ children }: { children: ReactNode }) {
  const slot = usePageActionsSlot((store) => store.el);
  return slot && createPortal(children, slot);
}
