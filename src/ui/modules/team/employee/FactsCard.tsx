import type { ComponentProps } from "react";
import { cn } from "@/ui/kit/cn";
import { SectionCard } from "@/ui/kit/SectionCard";

/** What is known of the member, an `InfoRow` each. All rows are equally high, so that those of cards side by side meet. */
export const FactsCard = ({ className, children, ...card }: ComponentProps<typeof SectionCard>) => (
  <SectionCard {...card}>
    <dl className={cn("grid auto-rows-[36px] grid-cols-1 max-[1439px]:[&_dt]:w-31", className)}>
      {children}
    </dl>
  </SectionCard>
);
