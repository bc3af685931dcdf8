import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";

/** A part of a register's page under its own title. */
export const Part = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="mt-3 flex min-w-0 shrink-0 flex-col gap-2">
    <h3 className="font-semibold text-heading text-primary">{title}</h3>
    {children}
  </section>
);

/** Says where figures come from, or what the law asks for. */
export const Note = ({ className, children }: { className?: string; children: ReactNode }) => (
  <p className={cn("shrink-0 text-small text-subtle", className)}>{children}</p>
);

/** Stands for what isn't recorded. */
export const dash = (shown: ReactNode): ReactNode => shown || <span className="text-fainter">—</span>;
