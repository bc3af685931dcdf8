import {
  generateSchedule,
  isBeforeEnrollment,
  periodsToDoThisMonth,
  type Recurrence,
  type SchedulePeriod,
} from "@/rules/services/schedule";

/**
 * The periods that one may begin work on: those of the running financial year, and before them what last year's have
 * due only now. Months before `activeFrom` were somebody else's.
 */
export function selectablePeriods(
  terms: Recurrence & { activeFrom?: string },
  today: string,
): SchedulePeriod[] {
  const thisYear = generateSchedule(terms, today);
  const isOfLastYear = ({ key }: SchedulePeriod) => !thisYear.some((period) => period.key === key);
  return [
    ...periodsToDoThisMonth(terms, today).filter(isOfLastYear),
    ...thisYear.filter((period) => !isBeforeEnrollment(terms.activeFrom, period)),
  ];
}
