import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";

interface SectionHeaderProps {
  title: string;
  subtitle?: string;
  /** Shown at the right, or below the title if there isn't enough space. */
  actions?: ReactNode;
  className?: string;
}

/** The heading of a section that isn't a card. */
export const SectionHeader = ({ title, subtitle, actions, className }: SectionHeaderProps) => (
  <header className={cn("flex flex-wrap items-center justify-between gap-x-4 gap-y-2", className)}>
    <div className="min-w-0">
      <h2 className="font-bold text-[15px] text-primary leading-5 tracking-[-0.01em]">{title}</h2>
      {subtitle && <p className="text-small text-subtle">{subtitle}</p>}
    </div>
    {actions && <div className="flex flex-wrap items-center gap-2">{actions}</div>}
  </header>
);
