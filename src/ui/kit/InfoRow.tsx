import type { ReactNode } from "react";
import { cn } from "./cn";

interface InfoRowProps {
  label: string;
  value: ReactNode;
  mono?: boolean;
}

export const InfoRow = ({ label, value, mono }: InfoRowProps) => (
  <div className="flex items-center border-faintest border-t px-4 text-control">
    <dt className="w-40 shrink-0 text-subtle">{label}</dt>
    <dd
      className={cn(
        "truncate",
        value ? "text-primary" : "text-fainter",
        mono && Boolean(value) && "font-mono tracking-[-0.02em]",
      )}
    >
      {value || "—"}
    </dd>
  </div>
);
