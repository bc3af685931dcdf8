import type { ReactNode } from "react";

interface ScreenBodyProps {
  /** For a screen whose body has nothing to press: the keys scroll it once it has the focus itself. */
  isForReading?: boolean;
  children: ReactNode;
}

/** The part of a screen that scrolls, in line with the headers above it: cards, tables and grids, one below another. */
export const ScreenBody = ({ isForReading, children }: ScreenBodyProps) => (
  // The scroll bar's room comes out of the right padding.
  <div
    tabIndex={isForReading ? 0 : undefined}
    className="flex min-h-0 flex-1 flex-col gap-3 overflow-auto pt-3 pr-2.5 pb-5 pl-5 [scrollbar-gutter:stable] narrow:pr-1.5 narrow:pl-4 short:gap-2 short:pt-2 short:pb-3"
  >
    {children}
  </div>
);
