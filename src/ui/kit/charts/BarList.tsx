import { cn } from "@/ui/kit/cn";
import { formatNumber } from "@/ui/kit/numbers";

interface HorizontalBarProps {
  /** The filled part of the bar, from 0 to 1. */
  share: number;
  /** The class of the bar's colour, such as `bg-blue`. */
  fill: string;
}

export const HorizontalBar = ({ share, fill }: HorizontalBarProps) => (
  <span className="h-1.5 rounded-full bg-header">
    <span className={cn("block h-full rounded-full", fill)} style={{ width: `${share * 100}%` }} />
  </span>
);

interface BarListProps {
  /** Bars with the same label need different ids. */
  bars: readonly { id?: string; label: string; value: number; fill: string }[];
  format?: (value: number) => string;
}

/** Compares values. The highest value has a full bar. */
export function BarList({ bars, format = formatNumber }: BarListProps) {
  const highest = Math.max(...bars.map(({ value }) => value), 1);
  return (
    <ul className="grid grid-cols-[minmax(0,4fr)_minmax(40px,3fr)_minmax(48px,auto)] gap-x-3">
      {bars.map(({ id, label, value, fill }) => (
        <li key={id ?? label} className="col-span-3 grid h-8 grid-cols-subgrid items-center text-control">
          <span title={label} className="truncate text-primary">
            {label}
          </span>
          <HorizontalBar share={Math.max(value, 0) / highest} fill={fill} />
          <span className="text-right font-mono text-primary text-small">{format(value)}</span>
        </li>
      ))}
    </ul>
  );
}
