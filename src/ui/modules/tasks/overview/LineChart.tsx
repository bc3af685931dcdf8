import { formatMonthKey } from "@/rules/services/schedule";
import type { Count } from "@/rules/tasks/taskCounts";
import { ChartLine } from "@/ui/kit/charts/ChartLine";

const WIDTH = 560;
const HEIGHT = 200;
const MARGIN = 28;
/** More labels would overlap. */
const MAX_MONTH_LABELS = 18;

/** A chart of percentages by month. The y-axis always goes from 0 to 100. */
export function LineChart({ months }: { months: readonly Count[] }) {
  const step = (WIDTH - 2 * MARGIN) / Math.max(months.length - 1, 1);
  const bottom = HEIGHT - MARGIN;
  const points = months.map(({ label, value }, index) => ({
    month: label,
    x: MARGIN + index * step,
    y: bottom - (value / 100) * (bottom - MARGIN),
  }));
  const labelInterval = Math.ceil(months.length / MAX_MONTH_LABELS);
  const description = months.map(({ label, value }) => `${formatMonthKey(label)} ${value}%`).join(", ");
  return (
    <div className="grid h-60 place-items-center">
      <svg
        viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
        role="img"
        aria-label={description}
        className="w-full max-w-140"
      >
        <path d={`M${MARGIN} ${bottom}H${WIDTH - MARGIN}`} className="stroke-[var(--border-faint)]" />
        <ChartLine points={points} stroke="stroke-success" fill="fill-success" dotRadius={3.5} />
        {points.map(
          ({ month, x }, index) =>
            index % labelInterval === 0 && (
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
