import { cn } from "@/ui/kit/cn";

/** The heading of a section in a dialog. */
export const SectionLabel = ({ className, children }: { className?: string; children: string }) => (
  <h3 className={cn("mt-6 mb-2 font-semibold text-subtle text-tiny uppercase tracking-[0.06em]", className)}>
    {children}
  </h3>
);
