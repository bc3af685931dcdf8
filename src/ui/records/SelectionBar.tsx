import { X } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { Button } from "@/ui/kit/Button";
import { IconButton } from "@/ui/kit/IconButton";
import { formatNumber } from "@/ui/kit/numbers";

interface SelectionBarProps {
  count: number;
  /** The number of records that a running change has processed. */
  processedCount?: number;
  onClear: () => void;
  /** The `SelectionButton`s for actions with the selected rows. */
  children: ReactNode;
}

/** Shown above a table while rows are selected. */
export const SelectionBar = ({ count, processedCount, onClear, children }: SelectionBarProps) =>
  count > 0 && (
    <div className="flex min-h-9 flex-wrap items-center gap-1.5 rounded-[18px] border border-brand-tint bg-brand-tint py-1 pr-1 pl-3.5 *:rounded-full">
      <strong className="mr-1.5 font-semibold text-brand text-small">{formatNumber(count)} selected</strong>
      {processedCount !== undefined && (
        <span className="mr-1.5 text-muted text-small tabular-nums">
          {formatNumber(processedCount)} done…
        </span>
      )}
      {children}
      <IconButton icon={X} title="Clear selection" onClick={onClear} />
    </div>
  );

export const SelectionButton = ({ variant = "outlined", ...rest }: ComponentProps<typeof Button>) => (
  <Button variant={variant} size="sm" {...rest} />
);
