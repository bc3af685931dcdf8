import { defineHandlers, deleteHandler } from "@server/api/defineHandlers";
import { importRows } from "@server/business/importRows";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { ServiceRecord } from "@server/store/tables/services";
import type { ParsedInputOf } from "@/contract/operation";
import {
  type ScheduleOverride,
  type Service,
  type serviceOperations,
  updateServiceInputSchema,
} from "@/contract/services";
import {
  generateSchedule,
  PERIOD_DAY_FIELDS,
  type SchedulePeriod,
  toScheduleOverride,
} from "@/rules/services/schedule";
import { parseTaxPercent } from "@/rules/services/taxRate";

type NewService = ParsedInputOf<(typeof serviceOperations)["services.create"]>;

const describe = ({ schedule, ...service }: ServiceRecord): Service => service;

/** Users choose a label such as "GST 18%", and invoices need the number. */
function withTaxPercent<F extends Partial<Pick<NewService, "taxRate">> & { taxRatePercent?: number | null }>(
  fields: F,
): F {
  if (fields.taxRate === undefined || fields.taxRatePercent !== undefined) return fields;
  return { ...fields, taxRatePercent: parseTaxPercent(fields.taxRate) ?? null };
}

/** The user's note about a change is shown in the audit log. */
const noteLogDetails = (action: string, note: string | undefined) =>
  note ? { summary: `${action}, noting "${note}"` } : {};

function addService(firm: Firm, fields: NewService): Service {
  const service = {
    ...withTaxPercent(fields),
    // An imported spreadsheet may contain "gst". Screens would treat it as another category than "GST".
    category: firm.find("serviceCategories", { name: fields.category })?.name ?? fields.category,
    isDefault: false,
    checklist: [],
    sopCount: 0,
    subTaskCount: 0,
    status: "Active" as const,
  };
  return describe(
    firm.add("services", service, noteLogDetails(`added the service ${fields.name}`, fields.note)),
  );
}

/** Returns `fallback` unless another day is more common than it. */
function mostCommonDay(days: readonly number[], fallback: number): number {
  const countDay = (day: number) => days.filter((other) => other === day).length;
  return days.reduce(
    (mostCommon, day) => (countDay(day) > countDay(mostCommon) ? day : mostCommon),
    fallback,
  );
}

const listPeriodsOfThisYear = (service: Service, overrides: readonly ScheduleOverride[], today: string) =>
  generateSchedule(service, today, new Map(overrides.map((override) => [override.periodKey, override])));

/**
 * Converts a schedule to its stored form. The days that most periods of this year have become the service's own days,
 * which also apply to all other years. Periods with different days get an override.
 */
function splitIntoServiceDaysAndOverrides(
  service: Service,
  overrides: readonly ScheduleOverride[],
  today: string,
) {
  const periods = listPeriodsOfThisYear(service, overrides, today);
  // In an override, 0 means that the period has no such day, even if the service has one.
  const serviceDays = PERIOD_DAY_FIELDS.map((name) => {
    const days = periods.map((period) => period[name] ?? 0);
    return [name, mostCommonDay(days, service[name] ?? 0)] as const;
  });
  const exceptions = periods.flatMap((period) => {
    const days = serviceDays.filter(([name, day]) => (period[name] ?? 0) !== day);
    if (days.length === 0) return [];
    return { periodKey: period.key, ...Object.fromEntries(days.map(([name]) => [name, period[name] ?? 0])) };
  });
  const overridesOfOtherYears = overrides.filter(
    ({ periodKey }) => !periods.some(({ key }) => key === periodKey),
  );
  return {
    ...Object.fromEntries(serviceDays.map(([name, day]) => [name, day || null])),
    schedule: [...overridesOfOtherYears, ...exceptions].sort(compareByPeriod),
  };
}

const DAY_FIELD_LABELS = { startDay: "Start Day", targetDueDay: "Target Day", endDay: "Due Day" };
/** A message with all 36 days of a monthly service would cover half the screen. */
const MAX_LISTED_DAYS = 3;

/**
 * Refuses to replace days that another user has saved since this user opened the schedule. `originalOverrides` are the
 * days that this user saw then.
 */
function checkScheduleConflict(
  originalOverrides: readonly ScheduleOverride[],
  storedPeriods: readonly SchedulePeriod[],
  newPeriods: readonly SchedulePeriod[],
): void {
  const conflicts = storedPeriods.flatMap((period, index) => {
    const knownDays = [
      newPeriods[index],
      ...originalOverrides.filter(({ periodKey }) => periodKey === period.key),
    ];
    return PERIOD_DAY_FIELDS.filter(
      (name) => period[name] && !knownDays.some((days) => days[name] === period[name]),
    ).map((name) => `${DAY_FIELD_LABELS[name]} ${period[name]} for ${period.periodLabel}`);
  });
  if (conflicts.length === 0) return;
  const others = conflicts.length > MAX_LISTED_DAYS ? ` and ${conflicts.length - MAX_LISTED_DAYS} more` : "";
  const listedDays = conflicts.slice(0, MAX_LISTED_DAYS).join(", ") + others;
  const message = `A colleague has saved ${listedDays}. Save again to keep your days.`;
  throw new Refusal("conflict", message, { stored: { overrides: storedPeriods.map(toScheduleOverride) } });
}

export const services = defineHandlers<typeof serviceOperations>({
  "services.list": {
    right: "services:view",
    run: ({ firm }, { category, ...query }) => {
      const page = firm.page("services", query, { category });
      return { ...page, items: page.items.map(describe) };
    },
  },
  "services.get": {
    right: "services:view",
    run: ({ firm }, { id }) => describe(firm.getOrThrow("services", id)),
  },
  "services.create": { right: "services:create", run: ({ firm }, fields) => addService(firm, fields) },
  "services.import": {
    right: "services:create",
    run: ({ firm }, { rows }) => importRows(firm, rows, (fields) => addService(firm, fields)),
  },
  "services.update": {
    right: "services:edit",
    run: ({ firm }, { id, madeOf, ...changes }) => {
      const before = firm.getOrThrow("services", id);
      checkEditConflict(updateServiceInputSchema, madeOf, before, changes);
      const name = changes.name ?? before.name;
      const logDetails = noteLogDetails(`changed the service ${name}`, changes.note);
      return describe(firm.edit("services", id, withTaxPercent(changes), logDetails));
    },
  },
  "services.delete": deleteHandler("services:delete", "services"),
  "services.getSchedule": {
    right: "services:view",
    run: ({ firm }, { serviceId }) => ({ overrides: firm.getOrThrow("services", serviceId).schedule ?? [] }),
  },
  "services.saveSchedule": {
    right: "services:edit",
    run: ({ firm, clock }, { serviceId, overrides, madeOf }) => {
      const service = firm.getOrThrow("services", serviceId);
      const sent = new Map(overrides.map((override) => [override.periodKey, override]));
      const unchangedOverrides = (service.schedule ?? []).filter(({ periodKey }) => !sent.has(periodKey));
      const newOverrides = [...unchangedOverrides, ...sent.values()];
      if (madeOf) {
        const [before, after] = [service.schedule ?? [], newOverrides].map((days) =>
          listPeriodsOfThisYear(service, days, clock.today()),
        );
        checkScheduleConflict(madeOf.overrides, before, after);
      }
      const changes = splitIntoServiceDaysAndOverrides(service, newOverrides, clock.today());
      const summary = `changed the schedule of the service ${service.name}`;
      return {
        overrides: firm.edit("services", serviceId, changes, { happened: "scheduleChanged", summary })
          .schedule!,
      };
    },
  },
});

const compareByPeriod = (one: ScheduleOverride, other: ScheduleOverride) =>
  one.periodKey < other.periodKey ? -1 : 1;
