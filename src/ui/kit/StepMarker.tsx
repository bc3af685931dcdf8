import { cn } from "./cn";

interface StepMarkerProps {
  index: number;
  active?: boolean;
  done?: boolean;
}

const look = ({ active, done }: StepMarkerProps) => {
  if (done) return "border-success-tint bg-success-tint text-success";
  return active ? "border-brand bg-brand text-on-brand" : "border-input bg-card text-subtle";
};

/** The number of a step before its name. */
export const StepMarker = (step: StepMarkerProps) => (
  <span
    className={cn(
      "grid size-5 shrink-0 place-items-center rounded-full border font-mono font-semibold text-tiny",
      look(step),
    )}
  >
    {step.done ? "✓" : step.index}
  </span>
);
