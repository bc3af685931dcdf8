import { X } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { Button } from "@/ui/kit/Button";
import { IconButton } from "@/ui/kit/IconButton";
import { formatNumber } from "@/ui/kit/numbers";

interface SelectionBarProps {
  count: number;
  /** How many of them a running change has come past. */
  done?: number;
  onClear: () => void;
  /** What can be done with all selected rows: `SelectionButton`s. */
  children: ReactNode;
}

/** Stands above a table while rows of it are selected. */
export const SelectionBar = ({ count, done, onClear, children }: SelectionBarProps) =>
  count > 0 && (
    <div className="flex min-h-9 flex-wrap items-center gap-1.5 rounded-[18px] border border-brand-tint bg-brand-tint py-1 pr-1 pl-3.5 *:rounded-full">
      <strong className="mr-1.5 font-semibold text-brand text-small">{formatNumber(count)} selected</strong>
      {done !== undefined && (
        <span className="mr-1.5 text-muted text-small tabular-nums">{formatNumber(done)} done…</span>
      )}
      {children}
      <IconButton icon={X} title="Clear selection" onClick={onClear} />
    </div>
  );

export const SelectionButton = ({ variant = "outlined", ...rest }: ComponentProps<typeof Button>) => (
  <Button variant={variant} size="sm" {...rest} />
);
