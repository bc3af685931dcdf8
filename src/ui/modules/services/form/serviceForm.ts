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

// A service has a start day, a target day and an end day, which apply to each of its periods. A period can have other
// days: its overrides. The form shows a table with the days of all periods of the current financial year.

/** The days that the user has entered for a period. Null means that the user has emptied the field. */
type EnteredDays = { [Name in PeriodDayField]?: number | null };

export const serviceFormFields = {
  ...serviceFields,
  /** The keys are those of the periods, such as "2026-04". Periods that the user hasn't edited are missing. */
  enteredDays: localField<Record<string, EnteredDays>>({}),
};
type ServiceForm = ValuesOf<typeof serviceFormFields>;

/** For a one-time service, the frequency is empty, so that the user must choose one to make the service recurring. */
export const formValuesFromService = (service: Service) =>
  initialValues(serviceFields, {
    ...service,
    frequency: service.frequency === "-" ? null : service.frequency,
  });

export const dueTimingOrDefault = ({ dueTiming }: Pick<ServiceForm, "dueTiming">) =>
  dueTiming ?? "After period ends";

/**
 * Removes frequency and due timing from a one-time service before it is saved. The form keeps them, in case the user
 * makes the service recurring again.
 */
const prepareRecurrenceForSaving = (values: ValuesOf<typeof serviceFields>) => ({
  ...values,
  ...(values.isRecurring ? { dueTiming: dueTimingOrDefault(values) } : { frequency: "-", dueTiming: null }),
});

export const newServiceInput = (values: ServiceForm) =>
  filledValues(serviceFields, prepareRecurrenceForSaving(values));

export const changedServiceFields = (before: ValuesOf<typeof serviceFields>, values: ServiceForm) =>
  changedFields(serviceFields, prepareRecurrenceForSaving(before), prepareRecurrenceForSaving(values));

const removeEmptyDays = (days: EnteredDays): PeriodDays =>
  Object.fromEntries(Object.entries(days).filter(([, day]) => typeof day === "number"));

/** Returns the overrides of all periods, by the period's key. Entered days replace stored ones. */
export function mergeOverrides(
  storedOverrides: readonly ScheduleOverride[] = [],
  enteredDays: ServiceForm["enteredDays"],
) {
  const overrides = new Map<string, PeriodDays>(
    storedOverrides.map(({ periodKey, ...days }) => [periodKey, days]),
  );
  for (const [key, days] of Object.entries(enteredDays)) {
    overrides.set(key, removeEmptyDays({ ...overrides.get(key), ...days }));
  }
  return overrides;
}

/** Returns the days of periods without overrides. */
const getDefaultPeriodDays = ({ startDay, targetDueDay, endDay }: ServiceDays) =>
  removeEmptyDays({ startDay: startDay ?? 1, targetDueDay, endDay });

/** Returns the periods of the current financial year, with the days that the form shows. */
export function createPeriods(
  { isRecurring, frequency, ...values }: ServiceForm,
  overrides: ReadonlyMap<string, PeriodDays>,
  today: string,
): SchedulePeriod[] {
  if (!isRecurring) return [];
  return generateSchedule(
    { frequency, dueTiming: dueTimingOrDefault(values), ...getDefaultPeriodDays(values) },
    today,
    overrides,
  );
}

/**
 * Returns the overrides to save. Periods that the user hasn't edited are left out, because other users may have changed them.
 */
export const getEditedOverrides = (
  { enteredDays }: ServiceForm,
  periods: readonly SchedulePeriod[],
  overrides: ReadonlyMap<string, PeriodDays>,
): ScheduleOverride[] =>
  periods.flatMap(({ key }) => (enteredDays[key] ? [{ periodKey: key, ...overrides.get(key) }] : []));

type ServiceDays = Pick<ServiceForm, PeriodDayField>;

/**
 * Returns the form's new values after the user has edited the days of periods. If the user has emptied a day in all periods,
 * it is also removed from the service. When the user enters it again, the service gets its stored day back.
 */
function createFormChanges(
  enteredDays: ServiceForm["enteredDays"],
  periods: readonly SchedulePeriod[],
  storedServiceDays: ServiceDays,
): Partial<ServiceForm> {
  const serviceDays = PERIOD_DAY_FIELDS.flatMap((name) => {
    const emptiedPeriods = periods.filter(({ key }) => enteredDays[key]?.[name] === null);
    if (emptiedPeriods.length === periods.length) return [[name, null]];
    return emptiedPeriods.length === 0 ? [[name, storedServiceDays[name]]] : [];
  });
  return { ...Object.fromEntries(serviceDays), enteredDays };
}

/**
 * Returns the form's new values after the user has typed a day. `key` identifies the period, and `name` the day. If all
 * entered days now equal the stored ones, `enteredDays` becomes empty, so there is nothing to save. Without
 * `storedOverrides`, the stored days are unknown, and all entered days are kept.
 */
export function changePeriodDay(
  { enteredDays, frequency }: ServiceForm,
  periods: readonly SchedulePeriod[],
  { key, name, text }: { key: string; name: PeriodDayField; text: string },
  storedServiceDays: ServiceDays,
  storedOverrides?: readonly ScheduleOverride[],
) {
  const newDays = {
    ...enteredDays,
    [key]: { ...enteredDays[key], [name]: parseDay(text, maxPeriodDay(frequency)) },
  };
  const isUnchanged = ([enteredKey, daysOfPeriod]: [string, EnteredDays]) => {
    const override = storedOverrides?.find(({ periodKey }) => periodKey === enteredKey);
    const originalDays: PeriodDays = { ...getDefaultPeriodDays(storedServiceDays), ...override };
    // A stored 0 means that no day is set.
    return PERIOD_DAY_FIELDS.every(
      (field) => !(field in daysOfPeriod) || (daysOfPeriod[field] ?? 0) === (originalDays[field] ?? 0),
    );
  };
  return createFormChanges(
    storedOverrides && Object.entries(newDays).every(isUnchanged) ? {} : newDays,
    periods,
    storedServiceDays,
  );
}

/** Returns the form's new values, in which all periods have the days of the first one. */
export function copyFirstPeriodToAll(
  { enteredDays }: ServiceForm,
  periods: readonly SchedulePeriod[],
  storedServiceDays: ServiceDays,
) {
  const [first] = periods;
  const copiedDays = Object.fromEntries(
    PERIOD_DAY_FIELDS.map((name) => [
      name,
      enteredDays[first.key]?.[name] === null ? null : (first[name] ?? null),
    ]),
  );
  return createFormChanges(
    Object.fromEntries(periods.map(({ key }) => [key, copiedDays])),
    periods,
    storedServiceDays,
  );
}

/** Returns a number from 1 to `maxDay`, or null if the text has no digits. */
export function parseDay(text: string, maxDay: number): number | null {
  const digits = text.replace(/\D/g, "");
  return digits ? Math.min(Math.max(Number(digits), 1), maxDay) : null;
}
