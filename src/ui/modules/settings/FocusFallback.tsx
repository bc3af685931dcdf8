import { type ReactNode, useRef } from "react";
import { useFocusFallback } from "@/ui/kit/overlays/useFocusFallback";

/** For cards whose rows can be deleted or replaced: if the focused element disappears, the first button gets the focus. */
export function FocusFallback({ children }: { children: ReactNode }) {
  const card = useRef<HTMLDivElement>(null);
  return (
    <div ref={card} className="contents" {...useFocusFallback(() => card.current?.querySelector("button"))}>
      {children}
    </div>
  );
}
