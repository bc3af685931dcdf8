import { shiftMonth } from "@/rules/calendar/months";
import { formatMonthKey } from "@/rules/services/schedule";
import { Button } from "@/ui/kit/Button";
import { FyRangeSwitcher } from "@/ui/kit/fields/FyRangeSwitcher";
import { useToday } from "@/ui/kit/useToday";

interface MonthSwitcherProps {
  /** Such as "2027-01". Null shows all months. */
  month: string | null;
  onChange: (month: string | null) => void;
}

/** Filters tasks by month. If all months are shown, the arrows start at the current month. */
export function MonthSwitcher({ month, onChange }: MonthSwitcherProps) {
  const thisMonth = useToday().slice(0, 7);
  const shiftSelectedMonth = (months: number) => onChange(shiftMonth(month ?? thisMonth, months));
  return (
    <div className="flex items-center gap-1">
      <FyRangeSwitcher
        unit="month"
        label={month === null ? "All months" : formatMonthKey(month)}
        onPrev={() => shiftSelectedMonth(-1)}
        onNext={() => shiftSelectedMonth(1)}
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
