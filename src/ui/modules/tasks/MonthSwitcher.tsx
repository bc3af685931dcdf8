import { shiftMonth } from "@/rules/calendar/months";
import { formatMonthKey } from "@/rules/services/schedule";
import { Button } from "@/ui/kit/Button";
import { FyRangeSwitcher } from "@/ui/kit/fields/FyRangeSwitcher";
import { useToday } from "@/ui/kit/useToday";

interface MonthSwitcherProps {
  /** "2027-01", or null for all of them. */
  month: string | null;
  onChange: (month: string | null) => void;
}

/** Narrows a list of tasks to a month. From all months it steps as from the current one. */
export function MonthSwitcher({ month, onChange }: MonthSwitcherProps) {
  const thisMonth = useToday().slice(0, 7);
  const step = (months: number) => onChange(shiftMonth(month ?? thisMonth, months));
  return (
    <div className="flex items-center gap-1">
      <FyRangeSwitcher
        unit="month"
        label={month === null ? "All months" : formatMonthKey(month)}
        onPrev={() => step(-1)}
        onNext={() => step(1)}
      />
      {month !== thisMonth && (
        <Button variant="ghost" onClick={() => onChange(thisMonth)}>
          This month
        </Button>
      )}
      {month !== null && (
        <Button variant="ghost" onClick={() => onChange(null)}>
          All months
        </Button>
      )}
    </div>
  );
}
