import type { ReactNode } from "react";

interface RegisterHeaderProps {
  title: string;
  /** The line below the title, such as the company's name. */
  children: ReactNode;
  actions?: ReactNode;
}

/** The header of each page in a company's registers. */
export const RegisterHeader = ({ title, children, actions }: RegisterHeaderProps) => (
  <header className="flex shrink-0 flex-wrap items-center gap-x-4 gap-y-2">
    <div className="min-w-0">
      <h2 className="font-semibold text-primary text-title tracking-[-0.01em]">{title}</h2>
      <p className="text-small text-subtle [&_.font-mono]:text-[11.5px]">{children}</p>
    </div>
    <div className="ml-auto flex flex-wrap justify-end gap-2">{actions}</div>
  </header>
);
