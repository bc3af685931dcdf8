import type { ReactNode } from "react";

/** What a tab of the right panel holds, and what one does with it. */
export const PanelHeading = ({ title, children }: { title: string; children?: ReactNode }) => (
  <header className="mb-3 flex min-h-6.5 items-center justify-between gap-2">
    <h2 className="font-semibold text-primary">{title}</h2>
    {children}
  </header>
);
