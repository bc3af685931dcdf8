import type { ReactNode } from "react";

/** The cards of a tab. They fill the remaining height of the window. If they are higher, the screen scrolls. */
export const TabBody = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-[1_0_auto] flex-col gap-3 bg-tint pt-3 pr-2.5 pb-5 pl-5 narrow:pr-1.5 narrow:pl-4 short:gap-2 short:pt-2 short:pb-3">
    {children}
  </div>
);
