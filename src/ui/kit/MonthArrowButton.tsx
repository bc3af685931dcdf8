import { ChevronLeft, ChevronRight } from "lucide-react";
import { RoundButton } from "./RoundButton";

export const MonthArrowButton = ({
  direction,
  onClick,
}: {
  direction: "previous" | "next";
  onClick: () => void;
}) => {
  const label = direction === "previous" ? "Previous month" : "Next month";
  return (
    <RoundButton
      icon={direction === "previous" ? ChevronLeft : ChevronRight}
      size={28}
      surface="bare"
      title={label}
      aria-label={label}
      onClick={onClick}
    />
  );
};
