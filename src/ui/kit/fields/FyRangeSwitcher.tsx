import { ChevronLeft, ChevronRight } from "lucide-react";
import { RoundButton } from "@/ui/kit/RoundButton";

interface FyRangeSwitcherProps {
  label: string;
  /** Shown in the buttons' tooltips: "Previous month". */
  unit?: "period" | "month" | "day";
  onPrev: () => void;
  onNext: () => void;
  disablePrev?: boolean;
  disableNext?: boolean;
}

const arrowButtonProps = {
  size: 28,
  iconSize: 15,
  surface: "bare",
  className: "disabled:pointer-events-none disabled:opacity-40",
} as const;

/**
 * Buttons for the previous and the next period: a financial year (FY), a month or a day. The screen stores the current
 * one and passes its `label`, such as "FY 2026-27".
 */
export const FyRangeSwitcher = ({
  label,
  unit = "period",
  onPrev,
  onNext,
  disablePrev,
  disableNext,
}: FyRangeSwitcherProps) => (
  <div className="flex shrink-0 items-center rounded-full border border-faint p-0.5">
    <RoundButton
      {...arrowButtonProps}
      icon={ChevronLeft}
      title={`Previous ${unit}`}
      aria-label={`Previous ${unit}`}
      onClick={onPrev}
      disabled={disablePrev}
    />
    <span
      aria-live="polite"
      className="min-w-[76px] text-center font-medium font-mono text-primary text-small"
    >
      {label}
    </span>
    <RoundButton
      {...arrowButtonProps}
      icon={ChevronRight}
      title={`Next ${unit}`}
      aria-label={`Next ${unit}`}
      onClick={onNext}
      disabled={disableNext}
    />
  </div>
);
