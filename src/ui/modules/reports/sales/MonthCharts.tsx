import type { ReactNode } from "react";
import { axisMaximum } from "@/ui/kit/charts/axisMaximum";
import { ChartLine } from "@/ui/kit/charts/ChartLine";
import { cn } from "@/ui/kit/cn";

const WIDTH = 640;
const HEIGHT = 220;
/** On the left, there is space for amounts of thousands of crores. */
const PADDING = { top: 12, right: 12, bottom: 24, left: 64 };
const PLOT_WIDTH = WIDTH - PADDING.left - PADDING.right;
const PLOT_HEIGHT = HEIGHT - PADDING.top - PADDING.bottom;
const BAR_GAP = 3;

const COLORS = {
  purple: { fill: "fill-purple", stroke: "stroke-purple", solid: "bg-purple", border: "border-purple" },
  green: { fill: "fill-green", stroke: "stroke-green", solid: "bg-green", border: "border-green" },
  red: { fill: "fill-red", stroke: "stroke-red", solid: "bg-red", border: "border-red" },
};

interface Series {
  label: string;
  hue: keyof typeof COLORS;
  /** One value for each month. The values of future months may be missing. */
  values: readonly number[];
  /** Makes a line recognisable without its colour, and where it covers another line. */
  isDashed?: boolean;
}

interface ChartProps {
  label: string;
  months: readonly string[];
  series: readonly Series[];
}

/** "₹12k" for 12,000. */
const formatThousands = (rupees: number) => `₹${Math.round(rupees / 1000)}k`;

interface ChartFrameProps extends ChartProps {
  getMonthX: (index: number) => number;
  legendDotClass: string;
  children: (getHeight: (value: number) => number) => ReactNode;
}

function ChartFrame({ label, months, series, getMonthX, legendDotClass, children }: ChartFrameProps) {
  const axisMax = axisMaximum(series.flatMap(({ values }) => values));
  return (
    <>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: lets the arrow keys scroll the chart horizontally */}
      <section aria-label={label} tabIndex={0} className="overflow-x-auto px-4 -outline-offset-2">
        <svg
          viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
          role="img"
          aria-label={series.map((item) => item.label).join(", ")}
          className="block h-55 w-full min-w-130 fill-[var(--text-subtle)] text-[10px]"
        >
          <g transform={`translate(${PADDING.left} ${PADDING.top})`}>
            {[0, 1, 2, 3, 4].map((step) => {
              const y = PLOT_HEIGHT * (1 - step / 4);
              return (
                <g key={step}>
                  <path d={`M0 ${y}h${PLOT_WIDTH}`} className="stroke-[var(--border-faint)]" />
                  <text x={-8} y={y} textAnchor="end" dominantBaseline="central">
                    {formatThousands(Math.round((axisMax * step) / 4))}
                  </text>
                </g>
              );
            })}
            {children((value) => (Math.max(value, 0) / axisMax) * PLOT_HEIGHT)}
            {months.map((month, index) => (
              <text key={month} x={getMonthX(index)} y={PLOT_HEIGHT + 16} textAnchor="middle">
                {month}
              </text>
            ))}
          </g>
        </svg>
      </section>
      <ul className="flex justify-center gap-5 px-4 pt-1 pb-3.5 text-muted text-small">
        {series.map((item) => (
          <li key={item.label} className="flex items-center gap-1.5">
            <span
              className={
                item.isDashed
                  ? cn("w-4 border-t-2 border-dashed", COLORS[item.hue].border)
                  : cn("size-2", legendDotClass, COLORS[item.hue].solid)
              }
            />
            {item.label}
          </li>
        ))}
      </ul>
    </>
  );
}

export function LineChart(props: ChartProps) {
  const getMonthX = (index: number) =>
    props.months.length > 1 ? (index / (props.months.length - 1)) * PLOT_WIDTH : PLOT_WIDTH / 2;
  return (
    <ChartFrame {...props} getMonthX={getMonthX} legendDotClass="rounded-full">
      {(getHeight) =>
        props.series.map(({ label, hue, values, isDashed }) => (
          <ChartLine
            key={label}
            isDashed={isDashed}
            points={values.map((value, index) => ({
              x: getMonthX(index),
              y: PLOT_HEIGHT - getHeight(value),
            }))}
            {...COLORS[hue]}
            dotRadius={2.5}
          />
        ))
      }
    </ChartFrame>
  );
}

export function GroupedBarChart(props: ChartProps) {
  const groupWidth = PLOT_WIDTH / Math.max(props.months.length, 1);
  const count = props.series.length;
  const barWidth = Math.max(3, (groupWidth - BAR_GAP * (count + 1)) / count);
  return (
    <ChartFrame {...props} getMonthX={(index) => (index + 0.5) * groupWidth} legendDotClass="rounded-[2px]">
      {(heightOf) =>
        props.series.map(({ label, hue, values }, seriesIndex) => (
          <g key={label} className={COLORS[hue].fill}>
            {values.map((value, index) => (
              <rect
                key={props.months[index]}
                x={index * groupWidth + BAR_GAP + seriesIndex * (barWidth + BAR_GAP)}
                y={PLOT_HEIGHT - heightOf(value)}
                width={barWidth}
                height={heightOf(value)}
                rx={2}
              />
            ))}
          </g>
        ))
      }
    </ChartFrame>
  );
}
