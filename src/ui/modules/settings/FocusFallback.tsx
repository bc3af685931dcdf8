import { type ReactNode, useRef } from "react";
import { useFocusFallback } from "@/ui/kit/overlays/useFocusFallback";

/** For a card whose rows have menus: when a row with the focus is deleted or replaced, the card's first button gets it. */
export function FocusFallback({ children }: { children: ReactNode }) {
  const card = useRef<HTMLDivElement>(null);
  return (
    <div ref={card} className="contents" {...useFocusFallback(() => card.current?.querySelector("button"))}>
      {children}
    </div>
  );
}
