import { cn } from "./cn";

interface StepMarkerProps {
  index: number;
  active?: boolean;
  done?: boolean;
}

const getClasses = ({ active, done }: StepMarkerProps) => {
  if (done) return "border-success-tint bg-success-tint text-success";
  return active ? "border-brand bg-brand text-on-brand" : "border-input bg-card text-subtle";
};

/** The number of a step, or a check mark if the step is done. */
export const StepMarker = (step: StepMarkerProps) => (
  <span
    className={cn(
      "grid size-5 shrink-0 place-items-center rounded-full border font-mono font-semibold text-tiny",
      getClasses(step),
    )}
  >
    {step.done ? "✓" : step.index}
  </span>
);
