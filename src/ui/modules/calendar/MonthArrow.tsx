import { ChevronLeft, ChevronRight } from "lucide-react";
import { monthFrom } from "@/rules/calendar/months";
import { RoundButton } from "@/ui/kit/RoundButton";

interface MonthArrowProps {
  to: "previous" | "next";
  /** "2026-08" */
  month: string;
  onChange: (month: string) => void;
}

/** Turns a calendar's page. */
export function MonthArrow({ to, month, onChange }: MonthArrowProps) {
  const label = to === "previous" ? "Previous month" : "Next month";
  return (
    <RoundButton
      icon={to === "previous" ? ChevronLeft : ChevronRight}
      size={28}
      surface="bare"
      title={label}
      aria-label={label}
      onClick={() => onChange(monthFrom(month, to === "previous" ? -1 : 1))}
    />
  );
}
