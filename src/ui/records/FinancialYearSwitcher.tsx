import { fyLabel } from "@/rules/calendar/financialYear";
import { FyRangeSwitcher } from "@/ui/kit/fields/FyRangeSwitcher";

interface FinancialYearSwitcherProps {
  /** By its first calendar year. Screens start at today's: `useChosen(financialYearOf(useToday()))`. */
  year: number;
  onChange: (year: number) => void;
}

export const FinancialYearSwitcher = ({ year, onChange }: FinancialYearSwitcherProps) => (
  <FyRangeSwitcher
    label={fyLabel(year)}
    onPrev={() => onChange(year - 1)}
    onNext={() => onChange(year + 1)}
  />
);
