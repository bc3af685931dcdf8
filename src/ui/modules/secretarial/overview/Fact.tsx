import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";

interface FactProps {
  label: string;
  /** Whether the value has a monospaced font, as numbers, dates and codes do. */
  isMono?: boolean;
  /** Whether the fact spans both columns of the list. */
  isWide?: boolean;
  children: ReactNode;
}

/** A label with its value below, for a list of facts. */
export const Fact = ({ label, isMono, isWide, children }: FactProps) => (
  <div className={cn("min-w-0", isWide && "col-span-2")}>
    <dt className="font-medium text-micro text-subtle uppercase tracking-[0.05em]">{label}</dt>
    <dd
      className={cn(
        "whitespace-pre-line font-medium text-primary wrap-anywhere",
        isMono && !!children && "font-mono text-control tracking-[-0.02em]",
      )}
    >
      {children || <span className="text-fainter">—</span>}
    </dd>
  </div>
);
