import type { ReactNode } from "react";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";

interface CardSectionProps {
  title: string;
  badge?: { text: string; variant: BadgeVariant };
  className?: string;
  children: ReactNode;
}

/** A section of a card, with a title. */
export const CardSection = ({ title, badge, className, children }: CardSectionProps) => (
  <section className={cn("min-w-0", className)}>
    <header className="flex items-center gap-2 px-4 pt-3 pb-2">
      <h3 className="font-semibold text-heading text-primary">{title}</h3>
      {badge && <Badge variant={badge.variant}>{badge.text}</Badge>}
    </header>
    {children}
  </section>
);

export const Card = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div
    className={cn("shrink-0 overflow-hidden rounded-card border border-faint bg-card shadow-card", className)}
  >
    {children}
  </div>
);

/** Shown instead of an empty list. */
export const EmptyText = ({ children }: { children: string }) => (
  <p className="px-4 pt-1 pb-4 text-faint">{children}</p>
);
