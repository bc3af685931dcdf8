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

/** People choose a label, and invoices compute with a number. */
function withTaxPercent<F extends Partial<Pick<NewService, "taxRate">> & { taxRatePercent?: number | null }>(
  fields: F,
): F {
  if (fields.taxRate === undefined || fields.taxRatePercent !== undefined) return fields;
  return { ...fields, taxRatePercent: parseTaxPercent(fields.taxRate) ?? null };
}

/** The editor promises that the note will stand in the log. */
const telling = (sentence: string, note: string | undefined) =>
  note ? { summary: `${sentence}, noting "${note}"` } : {};

function add(firm: Firm, fields: NewService): Service {
  const service = {
    ...withTaxPercent(fields),
    // A spreadsheet may say "gst", which screens wouldn't find among the services of GST.
    category: firm.find("serviceCategories", { name: fields.category })?.name ?? fields.category,
    isDefault: false,
    checklist: [],
    sopCount: 0,
    subTaskCount: 0,
    status: "Active" as const,
  };
  return describe(firm.add("services", service, telling(`added the service ${fields.name}`, fields.note)));
}

/** The day that most of these are. Where none is ahead, `known` stays. */
function mostCommon(days: readonly number[], known: number): number {
  const times = (day: number) => days.filter((other) => other === day).length;
  return days.reduce((most, day) => (times(day) > times(most) ? day : most), known);
}

const periodsOf = (service: Service, overrides: readonly ScheduleOverride[], today: string) =>
  generateSchedule(service, today, new Map(overrides.map((override) => [override.periodKey, override])));

/**
 * The days that most periods of the year have are the service's own: screens show them for every client, and they are
 * meant for the years to come as well. Only what differs from them stays with its period.
 */
function settle(service: Service, overrides: readonly ScheduleOverride[], today: string) {
  const periods = periodsOf(service, overrides, today);
  // 0 is no day. That some period has none must be said once the service has one.
  const agreed = PERIOD_DAY_FIELDS.map((name) => {
    const days = periods.map((period) => period[name] ?? 0);
    return [name, mostCommon(days, service[name] ?? 0)] as const;
  });
  const exceptions = periods.flatMap((period) => {
    const days = agreed.filter(([name, day]) => (period[name] ?? 0) !== day);
    if (days.length === 0) return [];
    return { periodKey: period.key, ...Object.fromEntries(days.map(([name]) => [name, period[name] ?? 0])) };
  });
  const ofOtherYears = overrides.filter(({ periodKey }) => !periods.some(({ key }) => key === periodKey));
  return {
    ...Object.fromEntries(agreed.map(([name, day]) => [name, day || null])),
    schedule: [...ofOtherYears, ...exceptions].sort(byPeriod),
  };
}

const DAY_LABELS = { startDay: "Start Day", targetDueDay: "Target Day", endDay: "Due Day" };
/** A message with all 36 days of a monthly service would cover half the screen. */
const MAX_LISTED_DAYS = 3;

/** Refuses to replace days that the user hasn't read, because another user has set them since. */
function checkDaysRead(
  read: readonly ScheduleOverride[],
  stored: readonly SchedulePeriod[],
  changed: readonly SchedulePeriod[],
): void {
  const conflicts = stored.flatMap((period, index) => {
    const known = [changed[index], ...read.filter(({ periodKey }) => periodKey === period.key)];
    return PERIOD_DAY_FIELDS.filter(
      (name) => period[name] && !known.some((days) => days[name] === period[name]),
    ).map((name) => `${DAY_LABELS[name]} ${period[name]} for ${period.periodLabel}`);
  });
  if (conflicts.length === 0) return;
  const others = conflicts.length > MAX_LISTED_DAYS ? ` and ${conflicts.length - MAX_LISTED_DAYS} more` : "";
  const listedDays = conflicts.slice(0, MAX_LISTED_DAYS).join(", ") + others;
  const message = `A colleague has saved ${listedDays} meanwhile. Save again to keep yours.`;
  throw new Refusal("conflict", message, { stored: { overrides: stored.map(toScheduleOverride) } });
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
  "services.create": { right: "services:create", run: ({ firm }, fields) => add(firm, fields) },
  "services.import": {
    right: "services:create",
    run: ({ firm }, { rows }) => importRows(firm, rows, (fields) => add(firm, fields)),
  },
  "services.update": {
    right: "services:edit",
    run: ({ firm }, { id, madeOf, ...changes }) => {
      const before = firm.getOrThrow("services", id);
      checkEditConflict(updateServiceInputSchema, madeOf, before, changes);
      const name = changes.name ?? before.name;
      const logDetails = telling(`changed the service ${name}`, changes.note);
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
      const kept = (service.schedule ?? []).filter(({ periodKey }) => !sent.has(periodKey));
      const changed = [...kept, ...sent.values()];
      if (madeOf) {
        const [before, after] = [service.schedule ?? [], changed].map((days) =>
          periodsOf(service, days, clock.today()),
        );
        checkDaysRead(madeOf.overrides, before, after);
      }
      const changes = settle(service, changed, clock.today());
      const summary = `changed the schedule of the service ${service.name}`;
      return {
        overrides: firm.edit("services", serviceId, changes, { happened: "scheduleChanged", summary })
          .schedule!,
      };
    },
  },
});

const byPeriod = (one: ScheduleOverride, other: ScheduleOverride) =>
  one.periodKey < other.periodKey ? -1 : 1;
