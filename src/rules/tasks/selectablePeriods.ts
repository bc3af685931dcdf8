import {
  generateSchedule,
  isBeforeEnrollment,
  periodsToDoThisMonth,
  type Recurrence,
  type SchedulePeriod,
} from "@/rules/services/schedule";

/**
 * The periods for which a new task can be added: all of the current financial year, and those of the last year whose
 * work is due now. Periods before the enrolment are left out.
 */
export function selectablePeriods(
  rule: Recurrence & { activeFrom?: string },
  today: string,
): SchedulePeriod[] {
  const thisYear = generateSchedule(rule, today);
  const isOfLastYear = ({ key }: SchedulePeriod) => !thisYear.some((period) => period.key === key);
  return [
    ...periodsToDoThisMonth(rule, today).filter(isOfLastYear),
    ...thisYear.filter((period) => !isBeforeEnrollment(rule.activeFrom, period)),
  ];
}
