import type { ScheduleOverride, Service } from "@/contract/services";
import { isSameValue } from "@/rules/changes/mergeChanges";
import {
  generateSchedule,
  maxPeriodDay,
  PERIOD_DAY_FIELDS,
  type PeriodDayField,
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
type TypedDays = { [Name in PeriodDayField]?: number | null };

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

/** The days of all periods that have none of their own. */
const daysOf = ({ startDay, targetDueDay, endDay }: ServiceDays) =>
  givenIn({ startDay: startDay ?? 1, targetDueDay, endDay });

/** The periods of this financial year as the form has them. */
export function periodsOf(
  { isRecurring, frequency, ...values }: ServiceForm,
  overrides: ReadonlyMap<string, PeriodDays>,
  today: string,
): SchedulePeriod[] {
  if (!isRecurring) return [];
  return generateSchedule({ frequency, dueTiming: timingIn(values), ...daysOf(values) }, today, overrides);
}

/** Only what the user touched: other periods stay as they are stored, also where somebody else changes them now. */
export const touchedIn = (
  { days }: ServiceForm,
  periods: readonly SchedulePeriod[],
  overrides: ReadonlyMap<string, PeriodDays>,
): ScheduleOverride[] =>
  periods.flatMap(({ key }) => (days[key] ? [{ periodKey: key, ...overrides.get(key) }] : []));

type ServiceDays = Pick<ServiceForm, PeriodDayField>;

/** With days typed into periods. While one is empty in all of them, it is no day of the service any more either. */
function withTyped(
  days: ServiceForm["days"],
  periods: readonly SchedulePeriod[],
  before: ServiceDays,
): Partial<ServiceForm> {
  const ofService = PERIOD_DAY_FIELDS.flatMap((name) => {
    const emptied = periods.filter(({ key }) => days[key]?.[name] === null);
    if (emptied.length === periods.length) return [[name, null]];
    return emptied.length === 0 ? [[name, before[name]]] : [];
  });
  return { ...Object.fromEntries(ofService), days };
}

/**
 * With a day typed into a period. Once all typed days are again those from before, nothing counts as typed, unless
 * nobody knows what is `stored`.
 */
export function withDay(
  { days, frequency }: ServiceForm,
  periods: readonly SchedulePeriod[],
  { key, name, typed }: { key: string; name: PeriodDayField; typed: string },
  before: ServiceDays,
  stored?: readonly ScheduleOverride[],
) {
  const changed = { ...days, [key]: { ...days[key], [name]: dayIn(typed, maxPeriodDay(frequency)) } };
  const isAsStored = ([period, typedDays]: [string, TypedDays]) => {
    const shown = stored?.find(({ periodKey }) => periodKey === period) ?? daysOf(before);
    return isSameValue({ ...shown, ...typedDays }, shown);
  };
  return withTyped(stored && Object.entries(changed).every(isAsStored) ? {} : changed, periods, before);
}

/** All periods with the days of the first. */
export function likeTheFirst({ days }: ServiceForm, periods: readonly SchedulePeriod[], before: ServiceDays) {
  const [first] = periods;
  const copied = Object.fromEntries(
    PERIOD_DAY_FIELDS.map((name) => [name, days[first.key]?.[name] === null ? null : (first[name] ?? null)]),
  );
  return withTyped(Object.fromEntries(periods.map(({ key }) => [key, copied])), periods, before);
}

/** A day as somebody types it, or none. */
export function dayIn(typed: string, lastDay: number): number | null {
  const digits = typed.replace(/\D/g, "");
  return digits ? Math.min(Math.max(Number(digits), 1), lastDay) : null;
}
