import { cn } from "@/ui/kit/cn";

interface ChartLineProps {
  points: readonly { x: number; y: number }[];
  /** The class of the line's colour, such as `stroke-blue`. `fill` is the class of its dots. */
  stroke: string;
  fill: string;
  dotRadius: number;
  isDashed?: boolean;
}

/** One line of a chart, with a dot at each value. */
export const ChartLine = ({ points, stroke, fill, dotRadius, isDashed }: ChartLineProps) => (
  <>
    <polyline
      points={points.map(({ x, y }) => `${x},${y}`).join(" ")}
      className={cn("fill-none stroke-2", stroke)}
      strokeLinecap={isDashed ? "butt" : "round"}
      strokeDasharray={isDashed ? "5 7" : undefined}
      strokeLinejoin="round"
    />
    {points.map(({ x, y }) => (
      <circle key={x} cx={x} cy={y} r={dotRadius} className={fill} />
    ))}
  </>
);
