import type { ReactNode } from "react";

interface RegisterHeaderProps {
  title: string;
  /** Below the title: whose register it is. */
  children: ReactNode;
  actions?: ReactNode;
}

/** Heads each page of a company's register book. */
export const RegisterHeader = ({ title, children, actions }: RegisterHeaderProps) => (
  <header className="flex shrink-0 flex-wrap items-center gap-x-4 gap-y-2">
    <div className="min-w-0">
      <h2 className="font-semibold text-primary text-title tracking-[-0.01em]">{title}</h2>
      <p className="text-small text-subtle [&_.font-mono]:text-[11.5px]">{children}</p>
    </div>
    <div className="ml-auto flex flex-wrap justify-end gap-2">{actions}</div>
  </header>
);
