import { Info } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "./cn";
import { Icon } from "./Icon";

interface InfoRowProps {
  label: string;
  /** A tooltip that explains the label. */
  hint?: string;
  value: ReactNode;
  mono?: boolean;
}

export const InfoRow = ({ label, hint, value, mono }: InfoRowProps) => (
  <div className="flex items-center border-faintest border-t px-4 text-control">
    <dt className="flex w-40 shrink-0 items-center gap-1.5 text-subtle">
      {label}
      {hint && (
        <span role="img" aria-label={hint} title={hint}>
          <Icon icon={Info} size={13} color="faint" />
        </span>
      )}
    </dt>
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
