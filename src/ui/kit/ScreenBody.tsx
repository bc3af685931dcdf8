import type { ReactNode } from "react";

interface ScreenBodyProps {
  /** For content without buttons or fields: the body can get the focus, so that the arrow keys scroll it. */
  isScrollableByKeys?: boolean;
  children: ReactNode;
}

/** The part of a screen that scrolls. Its content is aligned with the headers above. */
export const ScreenBody = ({ isScrollableByKeys, children }: ScreenBodyProps) => (
  // The right padding is smaller, because the scroll bar has its own space.
  <div
    tabIndex={isScrollableByKeys ? 0 : undefined}
    className="flex min-h-0 flex-1 flex-col gap-3 overflow-auto pt-3 pr-2.5 pb-5 pl-5 [scrollbar-gutter:stable] narrow:pr-1.5 narrow:pl-4 short:gap-2 short:pt-2 short:pb-3"
  >
    {children}
  </div>
);
