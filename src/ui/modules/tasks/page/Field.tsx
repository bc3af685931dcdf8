import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";

interface FieldProps {
  label: string;
  value: ReactNode;
  mono?: boolean;
  className?: string;
}

/** A label above its value, for use in a `<dl>`. */
export const Field = ({ label, value, mono, className }: FieldProps) => {
  const isEmpty = !value || value === "—";
  return (
    <div className={cn("min-w-0", className)}>
      <dt className="text-subtle text-tiny">{label}</dt>
      <dd
        className={cn(
          "wrap-anywhere text-control",
          isEmpty ? "text-fainter" : "text-primary",
          mono && !isEmpty && "font-mono tracking-[-0.02em]",
        )}
      >
        {value || "—"}
      </dd>
    </div>
  );
};
