import type { ReactNode } from "react";

interface ProgressRingProps {
  percent: number;
  size?: number;
  strokeWidth?: number;
  /** Shown in the middle of the ring, instead of the percentage. */
  children?: ReactNode;
}

export function ProgressRing({
  percent,
  size = 72,
  strokeWidth = Math.round(size * 0.16),
  children = `${percent}%`,
}: ProgressRingProps) {
  const circle = { cx: size / 2, cy: size / 2, r: (size - strokeWidth) / 2, strokeWidth };
  return (
    <div className="relative shrink-0">
      <svg width={size} height={size} aria-hidden="true" className="-rotate-90 fill-none">
        <circle {...circle} className="stroke-[var(--surface-search)]" />
        {percent > 0 && (
          <circle
            {...circle}
            pathLength="100"
            strokeDasharray={`${Math.min(percent, 100)} 100`}
            strokeLinecap="round"
            className="stroke-brand transition-[stroke-dasharray] duration-300 motion-reduce:transition-none"
          />
        )}
      </svg>
      <strong className="absolute inset-0 grid place-items-center font-mono font-semibold text-heading text-primary tracking-[-0.04em]">
        {children}
      </strong>
    </div>
  );
}
