import { type PeriodState, periodsOfYear, type RecurringEnrollment } from "@/rules/services/periodMatrix";
import type { SchedulePeriod } from "@/rules/services/schedule";
import { Cell, type PeriodGroup } from "@/ui/kit/tables/PeriodMatrixGrid";
import type { ClientPeriod } from "./clientPeriod";

interface PeriodCellsProps {
  enrollment: RecurringEnrollment;
  year: number;
  groups: readonly PeriodGroup[];
  getState: (taken: RecurringEnrollment, period: SchedulePeriod) => PeriodState | undefined;
  /** Without it, the cells can't be clicked. */
  onOpen?: (period: ClientPeriod) => void;
}

/** Renders a service's cell in each column. Columns for other frequencies than the service's get a dash. */
export function PeriodCells({ enrollment, year, groups, getState, onOpen }: PeriodCellsProps) {
  const { serviceId, serviceName } = enrollment;
  const periods = new Map(periodsOfYear(enrollment, year).map((period) => [period.key, period]));
  return groups
    .flatMap(({ columns }) => columns)
    .map(({ key, label }) => {
      const period = periods.get(key);
      const state = period && getState(enrollment, period);
      const open = () =>
        onOpen?.({
          serviceId,
          serviceName,
          periodKey: key,
          periodLabel: label,
          startDate: period?.startDate,
          targetDate: period?.targetDate,
          endDate: period?.endDate,
        });
      return <Cell key={key} badge={state} onClick={onOpen && !state?.notApplicable ? open : undefined} />;
    });
}
