import type { ScheduleOverride, Service } from "@/contract/services";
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

/** The days that the user has entered for a period. Null means that the user has emptied the field. */
type EnteredDays = { [Name in PeriodDayField]?: number | null };

export const serviceFormFields = {
  ...serviceFields,
  /** By the period's key, such as "2026-04". Periods that the user hasn't edited are missing. */
  days: localField<Record<string, EnteredDays>>({}),
};
type ServiceForm = ValuesOf<typeof serviceFormFields>;

/** For a one-time service, the frequency is empty, so that the user must choose one to make the service recurring. */
export const formValuesFromService = (service: Service) =>
  initialValues(serviceFields, {
    ...service,
    frequency: service.frequency === "-" ? null : service.frequency,
  });

export const getDueTiming = ({ dueTiming }: Pick<ServiceForm, "dueTiming">) =>
  dueTiming ?? "After period ends";

/**
 * Removes frequency and due timing from a one-time service before it is saved. The form keeps them, in case the user
 * makes the service recurring again.
 */
const normalizeRecurrence = (values: ValuesOf<typeof serviceFields>) => ({
  ...values,
  ...(values.isRecurring ? { dueTiming: getDueTiming(values) } : { frequency: "-", dueTiming: null }),
});

export const newServiceInput = (values: ServiceForm) =>
  filledValues(serviceFields, normalizeRecurrence(values));

export const changedServiceFields = (before: ValuesOf<typeof serviceFields>, values: ServiceForm) =>
  changedFields(serviceFields, normalizeRecurrence(before), normalizeRecurrence(values));

const removeEmptyDays = (days: EnteredDays): PeriodDays =>
  Object.fromEntries(Object.entries(days).filter(([, day]) => typeof day === "number"));

/** Returns the days of periods that differ from the service's days. Entered days replace stored ones. */
export function mergeOverrides(
  storedOverrides: readonly ScheduleOverride[] = [],
  enteredDays: ServiceForm["days"],
) {
  const overrides = new Map<string, PeriodDays>(
    storedOverrides.map(({ periodKey, ...days }) => [periodKey, days]),
  );
  for (const [key, days] of Object.entries(enteredDays)) {
    overrides.set(key, removeEmptyDays({ ...overrides.get(key), ...days }));
  }
  return overrides;
}

/** Returns the days that apply to periods without overrides. */
const getServiceDays = ({ startDay, targetDueDay, endDay }: ServiceDays) =>
  removeEmptyDays({ startDay: startDay ?? 1, targetDueDay, endDay });

/** Returns the periods of the current financial year, with the form's values. */
export function createPeriods(
  { isRecurring, frequency, ...values }: ServiceForm,
  overrides: ReadonlyMap<string, PeriodDays>,
  today: string,
): SchedulePeriod[] {
  if (!isRecurring) return [];
  return generateSchedule(
    { frequency, dueTiming: getDueTiming(values), ...getServiceDays(values) },
    today,
    overrides,
  );
}

/** Returns only the periods that the user has edited, so that saving doesn't change what other users have stored. */
export const getEditedOverrides = (
  { days }: ServiceForm,
  periods: readonly SchedulePeriod[],
  overrides: ReadonlyMap<string, PeriodDays>,
): ScheduleOverride[] =>
  periods.flatMap(({ key }) => (days[key] ? [{ periodKey: key, ...overrides.get(key) }] : []));

type ServiceDays = Pick<ServiceForm, PeriodDayField>;

/** Returns the values to set in the form. A day that is emptied in all periods is also removed from the service. */
function applyEnteredDays(
  days: ServiceForm["days"],
  periods: readonly SchedulePeriod[],
  before: ServiceDays,
): Partial<ServiceForm> {
  const serviceDays = PERIOD_DAY_FIELDS.flatMap((name) => {
    const emptiedPeriods = periods.filter(({ key }) => days[key]?.[name] === null);
    if (emptiedPeriods.length === periods.length) return [[name, null]];
    return emptiedPeriods.length === 0 ? [[name, before[name]]] : [];
  });
  return { ...Object.fromEntries(serviceDays), days };
}

/**
 * Returns the values to set in the form after the user has typed a day. If all entered days equal the stored ones, none
 * counts as entered. Without `storedOverrides`, the stored days are unknown, and all entered days are kept.
 */
export function enterDay(
  { days, frequency }: ServiceForm,
  periods: readonly SchedulePeriod[],
  { key, name, text }: { key: string; name: PeriodDayField; text: string },
  before: ServiceDays,
  storedOverrides?: readonly ScheduleOverride[],
) {
  const newDays = { ...days, [key]: { ...days[key], [name]: parseDay(text, maxPeriodDay(frequency)) } };
  const isUnchanged = ([enteredKey, enteredDays]: [string, EnteredDays]) => {
    const override = storedOverrides?.find(({ periodKey }) => periodKey === enteredKey);
    const originalDays: PeriodDays = { ...getServiceDays(before), ...override };
    // A stored 0 means that no day is set.
    return PERIOD_DAY_FIELDS.every(
      (field) => !(field in enteredDays) || (enteredDays[field] ?? 0) === (originalDays[field] ?? 0),
    );
  };
  return applyEnteredDays(
    storedOverrides && Object.entries(newDays).every(isUnchanged) ? {} : newDays,
    periods,
    before,
  );
}

/** Returns the values to set in the form to give all periods the days of the first one. */
export function copyFirstPeriod(
  { days }: ServiceForm,
  periods: readonly SchedulePeriod[],
  before: ServiceDays,
) {
  const [first] = periods;
  const copiedDays = Object.fromEntries(
    PERIOD_DAY_FIELDS.map((name) => [name, days[first.key]?.[name] === null ? null : (first[name] ?? null)]),
  );
  return applyEnteredDays(Object.fromEntries(periods.map(({ key }) => [key, copiedDays])), periods, before);
}

/** Returns null if the text has no digits. */
export function parseDay(text: string, maxDay: number): number | null {
  const digits = text.replace(/\D/g, "");
  return digits ? Math.min(Math.max(Number(digits), 1), maxDay) : null;
}
