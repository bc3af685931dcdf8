import type { ScheduleOverride, Service } from "@/contract/services";
import { generateSchedule, type PeriodDays, type SchedulePeriod } from "@/ui/modules/services/rules/schedule";
import { changesIn, fieldsFor, filledIn, notSent, type ValuesOf, valuesOf } from "@/ui/records/fieldsFor";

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
type TypedDays = { [Name in keyof PeriodDays]?: number | null };

export const serviceFormFields = {
  ...serviceFields,
  /** What the user typed into periods, by their key. */
  days: notSent<Record<string, TypedDays>>({}),
  /** The new service, once it is stored: when its schedule then isn't, the next try goes on from here. */
  created: notSent<Service | null>(null),
};
type ServiceForm = ValuesOf<typeof serviceFormFields>;

/** What the form holds of a service. One-time work has no frequency, so that choosing one is asked for when it recurs. */
export const heldOf = (service: Service) =>
  valuesOf(serviceFields, { ...service, frequency: service.frequency === "-" ? null : service.frequency });

export const timingIn = ({ dueTiming }: Pick<ServiceForm, "dueTiming">) => dueTiming ?? "After period ends";

/** One-time work has no periods. The form keeps what it said of them, in case the user changes his mind. */
const termsOf = (values: ValuesOf<typeof serviceFields>) => ({
  ...values,
  ...(values.isRecurring ? { dueTiming: timingIn(values) } : { frequency: "-", dueTiming: null }),
});

export const newServiceIn = (values: ServiceForm) => filledIn(serviceFields, termsOf(values));

export const changesSince = (before: ValuesOf<typeof serviceFields>, values: ServiceForm) =>
  changesIn(serviceFields, termsOf(before), termsOf(values));

const givenIn = (days: TypedDays): PeriodDays =>
  Object.fromEntries(Object.entries(days).filter(([, day]) => typeof day === "number"));

/** Days that periods have of their own: those stored, and in their place what was typed. */
export const overridesOf = (stored: readonly ScheduleOverride[] = [], typed: ServiceForm["days"]) =>
  new Map([
    ...stored.map(({ periodKey, ...days }) => [periodKey, givenIn(days)] as const),
    ...Object.entries(typed).map(([periodKey, days]) => [periodKey, givenIn(days)] as const),
  ]);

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
export const touchedIn = ({ days }: ServiceForm, periods: readonly SchedulePeriod[]): ScheduleOverride[] =>
  periods.flatMap(({ key }) => (days[key] ? [{ periodKey: key, ...givenIn(days[key]) }] : []));

/** All periods with the days of the first. One that was emptied there is no day of the service any more either. */
export function likeTheFirst(
  { days }: ServiceForm,
  periods: readonly SchedulePeriod[],
  overrides: ReadonlyMap<string, PeriodDays>,
): Partial<ServiceForm> {
  const [first] = periods;
  const { startDay, targetDueDay, endDay } = overrides.get(first.key) ?? first;
  const emptied = Object.entries(days[first.key] ?? {}).filter(([, day]) => day === null);
  return {
    ...Object.fromEntries(emptied),
    days: Object.fromEntries(periods.map(({ key }) => [key, { startDay, targetDueDay, endDay }])),
  };
}

/** A day as somebody types it: 1 to 31, or none. */
export function dayIn(typed: string): number | null {
  const digits = typed.replace(/\D/g, "");
  return digits ? Math.min(Math.max(Number(digits), 1), 31) : null;
}
