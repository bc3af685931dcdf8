import { type PeriodState, periodsOfYear, type RecurringEnrollment } from "@/rules/services/periodMatrix";
import type { SchedulePeriod } from "@/rules/services/schedule";
import { Cell, type PeriodGroup } from "@/ui/kit/tables/PeriodMatrixGrid";
import type { ClientPeriod } from "./clientPeriod";

interface PeriodCellsProps {
  enrollment: RecurringEnrollment;
  year: number;
  groups: readonly PeriodGroup[];
  getState: (taken: RecurringEnrollment, period: SchedulePeriod) => PeriodState | undefined;
  /** Without it the cells can only be read. */
  onOpen?: (period: ClientPeriod) => void;
}

/** A service's cells under all columns of a matrix. Those of another cadence hold a dash. */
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
