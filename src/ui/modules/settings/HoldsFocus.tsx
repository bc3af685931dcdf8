import { type ReactNode, useRef } from "react";
import { useFocusFallback } from "@/ui/kit/overlays/useFocusFallback";

/** For a card whose rows go, or become a box, by a menu of their own: the focus stays in the card. */
export function HoldsFocus({ children }: { children: ReactNode }) {
  const card = useRef<HTMLDivElement>(null);
  return (
    <div ref={card} className="contents" {...useFocusFallback(() => card.current?.querySelector("button"))}>
      {children}
    </div>
  );
}
