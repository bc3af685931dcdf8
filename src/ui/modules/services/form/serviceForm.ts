import type { ScheduleOverride, Service } from "@/contract/services";
import {
  DAY_NAMES,
  type DayName,
  generateSchedule,
  lastDayFor,
  type PeriodDays,
  type SchedulePeriod,
} from "@/rules/services/schedule";
import {
  changedFields,
  fieldsFor,
  filledValues,
  initialValues,
  localField,
  type ValuesOf,
} from "@/ui/records/fieldsFor";

const serviceFields = fieldsFor<"services.create" | "services.update">()({
  name: "",
  category: "",
  frequency: null,
  difficulty: null,
  isRecurring: true,
  description: "",
  dueTiming: null,
  startDay: null,
  targetDueDay: null,
  endDay: null,
  fee: 0,
  taxRate: "",
  sacCode: "",
  exemptionReason: "",
  oopExpenses: null,
  maxBudget: null,
  tatDays: null,
  tatHours: "",
  note: "",
});

/** Null is a day that the user emptied. */
type TypedDays = { [Name in DayName]?: number | null };

export const serviceFormFields = {
  ...serviceFields,
  /** What the user typed into periods, by their key. */
  days: localField<Record<string, TypedDays>>({}),
};
type ServiceForm = ValuesOf<typeof serviceFormFields>;

/** What the form holds of a service. One-time work has no frequency, so that choosing one is asked for when it recurs. */
export const heldOf = (service: Service) =>
  initialValues(serviceFields, {
    ...service,
    frequency: service.frequency === "-" ? null : service.frequency,
  });

export const timingIn = ({ dueTiming }: Pick<ServiceForm, "dueTiming">) => dueTiming ?? "After period ends";

/** One-time work has no periods. The form keeps what it said of them, in case the user changes his mind. */
const termsOf = (values: ValuesOf<typeof serviceFields>) => ({
  ...values,
  ...(values.isRecurring ? { dueTiming: timingIn(values) } : { frequency: "-", dueTiming: null }),
});

export const newServiceIn = (values: ServiceForm) => filledValues(serviceFields, termsOf(values));

export const changesSince = (before: ValuesOf<typeof serviceFields>, values: ServiceForm) =>
  changedFields(serviceFields, termsOf(before), termsOf(values));

const givenIn = (days: TypedDays): PeriodDays =>
  Object.fromEntries(Object.entries(days).filter(([, day]) => typeof day === "number"));

/** Days that periods have of their own: those stored, and what was typed in their place. */
export function overridesOf(stored: readonly ScheduleOverride[] = [], typed: ServiceForm["days"]) {
  const overrides = new Map<string, PeriodDays>(stored.map(({ periodKey, ...days }) => [periodKey, days]));
  for (const [key, days] of Object.entries(typed)) {
    overrides.set(key, givenIn({ ...overrides.get(key), ...days }));
  }
  return overrides;
}

/** The periods of this financial year as the form has them. */
export function periodsOf(
  { isRecurring, frequency, startDay, targetDueDay, endDay, ...values }: ServiceForm,
  overrides: ReadonlyMap<string, PeriodDays>,
  today: string,
): SchedulePeriod[] {
  if (!isRecurring) return [];
  const days = givenIn({ startDay: startDay ?? 1, targetDueDay, endDay });
  return generateSchedule({ frequency, dueTiming: timingIn(values), ...days }, today, overrides);
}

/** Only what the user touched: other periods stay as they are stored, also where somebody else changes them now. */
export const touchedIn = (
  { days }: ServiceForm,
  periods: readonly SchedulePeriod[],
  overrides: ReadonlyMap<string, PeriodDays>,
): ScheduleOverride[] =>
  periods.flatMap(({ key }) => (days[key] ? [{ periodKey: key, ...overrides.get(key) }] : []));

/** With days typed into periods. One that is emptied in all of them is no day of the service any more either. */
function withTyped(days: ServiceForm["days"], periods: readonly SchedulePeriod[]): Partial<ServiceForm> {
  const emptied = DAY_NAMES.filter((name) => periods.every(({ key }) => days[key]?.[name] === null));
  return { ...Object.fromEntries(emptied.map((name) => [name, null])), days };
}

export const withDay = (
  { days, frequency }: ServiceForm,
  periods: readonly SchedulePeriod[],
  key: string,
  name: DayName,
  typed: string,
) => withTyped({ ...days, [key]: { ...days[key], [name]: dayIn(typed, lastDayFor(frequency)) } }, periods);

/** All periods with the days of the first. */
export function likeTheFirst({ days }: ServiceForm, periods: readonly SchedulePeriod[]) {
  const [first] = periods;
  const copied = Object.fromEntries(
    DAY_NAMES.map((name) => [name, days[first.key]?.[name] === null ? null : (first[name] ?? null)]),
  );
  return withTyped(Object.fromEntries(periods.map(({ key }) => [key, copied])), periods);
}

/** A day as somebody types it, or none. */
export function dayIn(typed: string, lastDay: number): number | null {
  const digits = typed.replace(/\D/g, "");
  return digits ? Math.min(Math.max(Number(digits), 1), lastDay) : null;
}
