import { fyLabel } from "@/rules/calendar/financialYear";
import { FyRangeSwitcher } from "@/ui/kit/fields/FyRangeSwitcher";

interface FinancialYearSwitcherProps {
  /**
   * The year in which the financial year starts. For the current one, use
   * `useStateWithDefault(financialYearOf(useToday()))`.
   */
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
