import type { ComponentProps } from "react";
import { cn } from "@/ui/kit/cn";
import { SectionCard } from "@/ui/kit/SectionCard";

/** A card with `InfoRow`s. All rows have the same height, so that the rows of neighbouring cards are aligned. */
export const EmployeeInfoCard = ({ className, children, ...card }: ComponentProps<typeof SectionCard>) => (
  <SectionCard {...card}>
    <dl className={cn("grid auto-rows-[36px] grid-cols-1 max-[1439px]:[&_dt]:w-31", className)}>
      {children}
    </dl>
  </SectionCard>
);
