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

export const serviceFormFields = {
  ...serviceFields,
  /** What the user typed into periods, by their key. */
  days: notSent<Record<string, PeriodDays>>({}),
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

/** Days that periods have of their own: those stored, and in their place what was typed. */
export const overridesOf = (stored: readonly ScheduleOverride[] = [], typed: ServiceForm["days"]) =>
  new Map<string, PeriodDays>([
    ...stored.map(({ periodKey, ...days }) => [periodKey, days] as const),
    ...Object.entries(typed),
  ]);

/** The periods of this financial year as the form has them. */
export function periodsOf(
  values: ServiceForm,
  service: Service | undefined,
  overrides: ReadonlyMap<string, PeriodDays>,
  today: string,
): SchedulePeriod[] {
  if (!values.isRecurring) return [];
  const { startDay = 1, targetDueDay, endDay } = service ?? {};
  const rule = { frequency: values.frequency, dueTiming: timingIn(values) };
  return generateSchedule({ ...rule, startDay, targetDueDay, endDay }, today, overrides);
}

/** Only what the user touched: other periods stay as they are stored, also where somebody else changes them now. */
export const touchedIn = ({ days }: ServiceForm, periods: readonly SchedulePeriod[]): ScheduleOverride[] =>
  periods.flatMap(({ key }) => (days[key] ? [{ periodKey: key, ...days[key] }] : []));

/** A day as somebody types it: 1 to 31, or none. */
export function dayIn(typed: string): number | undefined {
  const digits = typed.replace(/\D/g, "");
  return digits ? Math.min(Math.max(Number(digits), 1), 31) : undefined;
}
