import { ChevronLeft, ChevronRight } from "lucide-react";
import { RoundButton } from "./RoundButton";

/** Turns a calendar's page. */
export const MonthArrow = ({ to, onClick }: { to: "previous" | "next"; onClick: () => void }) => {
  const label = to === "previous" ? "Previous month" : "Next month";
  return (
    <RoundButton
      icon={to === "previous" ? ChevronLeft : ChevronRight}
      size={28}
      surface="bare"
      title={label}
      aria-label={label}
      onClick={onClick}
    />
  );
};
