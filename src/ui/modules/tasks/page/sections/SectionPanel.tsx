import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";

interface SectionPanelProps {
  title: string;
  /** The number of records. Undefined while they load. */
  count?: number;
  actions: ReactNode;
  /** Limits the width, so that lines of text are easy to read. Tables need the full width. */
  isNarrow?: boolean;
  children: ReactNode;
}

/** A titled list of a task's records, with buttons. */
export const SectionPanel = ({ title, count, actions, isNarrow, children }: SectionPanelProps) => (
  <section className={cn(isNarrow && "mx-auto max-w-180")}>
    <header className="mb-3 flex min-h-9 flex-wrap items-center gap-2">
      <h2 className="mr-auto font-bold text-heading text-primary">
        {title}
        {count !== undefined && ` (${count})`}
      </h2>
      {actions}
    </header>
    {children}
  </section>
);
