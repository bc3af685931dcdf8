import type { ReactNode } from "react";

/** The heading of a tab in the right panel. `children` are its buttons. */
export const PanelHeading = ({ title, children }: { title: string; children?: ReactNode }) => (
  <header className="mb-3 flex min-h-6.5 items-center justify-between gap-2">
    <h2 className="font-semibold text-primary">{title}</h2>
    {children}
  </header>
);
