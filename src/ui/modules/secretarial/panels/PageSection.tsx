import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";

/** A section of a register's page, with a title. */
export const PageSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="mt-3 flex min-w-0 shrink-0 flex-col gap-2">
    <h3 className="font-semibold text-heading text-primary">{title}</h3>
    {children}
  </section>
);

/** A small paragraph, for example about the source of numbers or the requirements of the law. */
export const Note = ({ className, children }: { className?: string; children: ReactNode }) => (
  <p className={cn("shrink-0 text-small text-subtle", className)}>{children}</p>
);

/** Returns a dash instead of an empty value. */
export const dash = (shown: ReactNode): ReactNode => shown || <span className="text-fainter">—</span>;
