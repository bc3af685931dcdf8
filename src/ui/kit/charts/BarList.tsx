import { cn } from "@/ui/kit/cn";
import { formatNumber } from "@/ui/kit/numbers";

interface BarProps {
  /** Of the whole, from 0 to 1. */
  share: number;
  /** The class of its colour. */
  fill: string;
}

export const Bar = ({ share, fill }: BarProps) => (
  <span className="h-1.5 rounded-full bg-header">
    <span className={cn("block h-full rounded-full", fill)} style={{ width: `${share * 100}%` }} />
  </span>
);

interface BarListProps {
  /** Two with the same label need ids. */
  bars: readonly { id?: string; label: string; value: number; fill: string }[];
  format?: (value: number) => string;
}

/** Values that are compared, each with a bar: the highest one's is full. */
export function BarList({ bars, format = formatNumber }: BarListProps) {
  const highest = Math.max(...bars.map(({ value }) => value), 1);
  return (
    <ul className="grid grid-cols-[minmax(0,4fr)_minmax(40px,3fr)_minmax(48px,auto)] gap-x-3">
      {bars.map(({ id, label, value, fill }) => (
        <li key={id ?? label} className="col-span-3 grid h-8 grid-cols-subgrid items-center text-control">
          <span title={label} className="truncate text-primary">
            {label}
          </span>
          <Bar share={Math.max(value, 0) / highest} fill={fill} />
          <span className="text-right font-mono text-primary text-small">{format(value)}</span>
        </li>
      ))}
    </ul>
  );
}
