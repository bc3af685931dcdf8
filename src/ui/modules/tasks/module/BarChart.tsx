import { cn } from "@/ui/kit/cn";
import { formatNumber } from "@/ui/kit/numbers";

interface Bar {
  label: string;
  value: number;
  /** The class of its colour. */
  fill: string;
}

export function BarChart({ bars }: { bars: readonly Bar[] }) {
  const longest = Math.max(...bars.map(({ value }) => value));
  return (
    <ul className="min-h-60">
      {bars.map(({ label, value, fill }) => (
        <li
          key={label}
          className="grid h-7.5 grid-cols-[minmax(0,2fr)_3fr_48px] items-center gap-3 text-control"
        >
          <span title={label} className="truncate text-primary">
            {label}
          </span>
          <span className="h-1.5 rounded-full bg-header">
            <span
              className={cn("block h-full rounded-full", fill)}
              style={{ width: `${(value / longest) * 100}%` }}
            />
          </span>
          <span className="text-right font-mono text-primary text-small">{formatNumber(value)}</span>
        </li>
      ))}
    </ul>
  );
}
