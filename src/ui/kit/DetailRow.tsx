import type { ReactNode } from "react";

interface DetailRowProps {
  label: string;
  /** A text, a badge, or a value with small buttons after it. */
  children: ReactNode;
}

/** A detail of a record with its label above it, for narrow columns. */
export const DetailRow = ({ label, children }: DetailRowProps) => (
  <div className="min-w-0">
    <dt className="text-[11.5px] text-subtle leading-4">{label}</dt>
    <dd className="wrap-anywhere flex min-h-5.5 min-w-0 items-center gap-1 text-primary">
      {children || "—"}
    </dd>
  </div>
);
