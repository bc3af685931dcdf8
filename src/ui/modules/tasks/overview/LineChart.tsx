import { formatMonthKey } from "@/rules/services/schedule";
import type { Count } from "@/rules/tasks/taskCounts";
import { ChartLine } from "@/ui/kit/charts/ChartLine";

const WIDTH = 560;
const HEIGHT = 200;
const MARGIN = 28;
/** More names of months than these would run into each other. */
const MOST_NAMES = 18;

/** Percentages by month, from 0 at the bottom to 100 at the top. */
export function LineChart({ months }: { months: readonly Count[] }) {
  const step = (WIDTH - 2 * MARGIN) / Math.max(months.length - 1, 1);
  const bottom = HEIGHT - MARGIN;
  const points = months.map(({ label, value }, index) => ({
    month: label,
    x: MARGIN + index * step,
    y: bottom - (value / 100) * (bottom - MARGIN),
  }));
  const namedEach = Math.ceil(months.length / MOST_NAMES);
  const inWords = months.map(({ label, value }) => `${formatMonthKey(label)} ${value}%`).join(", ");
  return (
    <div className="grid h-60 place-items-center">
      <svg viewBox={`0 0 ${WIDTH} ${HEIGHT}`} role="img" aria-label={inWords} className="w-full max-w-140">
        <path d={`M${MARGIN} ${bottom}H${WIDTH - MARGIN}`} className="stroke-[var(--border-faint)]" />
        <ChartLine points={points} stroke="stroke-success" fill="fill-success" dotRadius={3.5} />
        {points.map(
          ({ month, x }, index) =>
            index % namedEach === 0 && (
              <text
                key={month}
                x={x}
                y={HEIGHT - 8}
                textAnchor="middle"
                className="fill-[var(--text-subtle)] text-tiny"
              >
                {formatMonthKey(month).slice(0, 3)}
              </text>
            ),
        )}
      </svg>
    </div>
  );
}
