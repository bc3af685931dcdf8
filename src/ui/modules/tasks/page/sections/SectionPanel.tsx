import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";

interface SectionPanelProps {
  title: string;
  /** Once it is known. */
  count?: number;
  actions: ReactNode;
  /** Keeps lines as short as those of the comments. Tables take all the room. */
  isForReading?: boolean;
  children: ReactNode;
}

/** A list that belongs to a task, with what one can do to all of it. */
export const SectionPanel = ({ title, count, actions, isForReading, children }: SectionPanelProps) => (
  <section className={cn(isForReading && "mx-auto max-w-180")}>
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
