import type { ReactNode } from "react";
import { createPortal } from "react-dom";
import { create } from "zustand";

interface PageActionsSlot {
  el: HTMLElement | null;
  setEl: (el: HTMLElement | null) => void;
}

/** The place for buttons beside the page's heading. It exists while a module's landing view is shown. */
export const usePageActionsSlot = create<PageActionsSlot>()((set) => ({
  el: null,
  setEl: (el) => set({ el }),
}));

/** A list screen's own buttons, shown beside the page's heading. */
export function PageActions({ children }: { children: ReactNode }) {
  const slot = usePageActionsSlot((store) => store.el);
  return slot && createPortal(children, slot);
}
