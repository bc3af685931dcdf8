import { monthFrom } from "@/rules/calendar/months";
import { formatMonthKey } from "@/rules/services/schedule";
import { Button } from "@/ui/kit/Button";
import { localTodayIso } from "@/ui/kit/dates";
import { FyRangeSwitcher } from "@/ui/kit/fields/FyRangeSwitcher";

interface MonthSwitcherProps {
  /** Months from the current one; null shows all of them. */
  offset: number | null;
  onChange: (offset: number | null) => void;
}

/** Narrows a list of tasks to a month. From all months it steps as from the current one. */
export const MonthSwitcher = ({ offset, onChange }: MonthSwitcherProps) => (
  <div className="flex items-center gap-1">
    <FyRangeSwitcher
      unit="month"
      label={offset === null ? "All months" : formatMonthKey(monthFrom(localTodayIso(), offset))}
      onPrev={() => onChange((offset ?? 0) - 1)}
      onNext={() => onChange((offset ?? 0) + 1)}
    />
    {offset !== 0 && (
      <Button variant="ghost" onClick={() => onChange(0)}>
        This month
      </Button>
    )}
    {offset !== null && (
      <Button variant="ghost" onClick={() => onChange(null)}>
        All months
      </Button>
    )}
  </div>
);
