import type { ReactNode } from "react";
import { createPortal } from "react-dom";
import { create } from "zustand";

interface PageActionsSlot {
  el: HTMLElement | null;
  setEl: (el: HTMLElement | null) => void;
}

/** The element for buttons beside the screen's heading. It's null unless a module's first screen is shown. */
export const usePageActionsSlot = create<PageActionsSlot>()((set) => ({
  el: null,
  setEl: (el) => set({ el }),
}));

/** Shows a list screen's own buttons beside the screen's heading. */
export function PageActions({ children }: { children: ReactNode }) {
  const slot = usePageActionsSlot((store) => store.el);
  return slot && createPortal(children, slot);
}
