import { importRows } from "@server/business/importRows";
import { answers } from "@server/door/answers";
import type { Firm } from "@server/store/firm";
import type { ServiceRecord } from "@server/store/tables/services";
import type { ParsedInputOf } from "@/contract/operation";
import type { ScheduleOverride, Service, serviceOperations } from "@/contract/services";
import { DAY_NAMES, generateSchedule, type PeriodDays } from "@/rules/services/schedule";

type NewService = ParsedInputOf<(typeof serviceOperations)["services.create"]>;

const describe = ({ schedule, ...service }: ServiceRecord): Service => service;

/** People choose a label and invoices compute with a number: "GST 18%" is 18, "Exempt from GST" is none. */
function withTaxPercent<F extends Partial<Pick<NewService, "taxRate">> & { taxRatePercent?: number | null }>(
  fields: F,
): F {
  if (fields.taxRate === undefined || fields.taxRatePercent !== undefined) return fields;
  const percent = Number(fields.taxRate.match(/([\d.]+)\s*%/)?.[1]);
  return { ...fields, taxRatePercent: percent <= 100 ? percent : null };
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

const hasDay = (override: PeriodDays) => DAY_NAMES.some((day) => override[day] !== undefined);

/** The days that every period of the year is given alike: those are meant for the years to come as well. */
function daysForGood(
  service: Service,
  overrides: ReadonlyMap<string, PeriodDays>,
  today: string,
): PeriodDays {
  const periods = generateSchedule(service, today).map(({ key }) => overrides.get(key));
  const agreed = DAY_NAMES.filter((day) =>
    periods.every((period) => period && period[day] === periods[0]?.[day]),
  );
  return Object.fromEntries(agreed.map((day) => [day, periods[0]?.[day]]));
}

export const services = answers<typeof serviceOperations>({
  "services.list": {
    right: "services:view",
    run: ({ firm }, { category, ...query }) => {
      const page = firm.page("services", query, { category });
      return { ...page, items: page.items.map(describe) };
    },
  },
  "services.get": { right: "services:view", run: ({ firm }, { id }) => describe(firm.need("services", id)) },
  "services.create": { right: "services:create", run: ({ firm }, fields) => add(firm, fields) },
  "services.import": {
    right: "services:create",
    run: ({ firm }, { rows }) => importRows(firm, rows, (fields) => add(firm, fields)),
  },
  "services.update": {
    right: "services:edit",
    run: ({ firm }, { id, ...changes }) => {
      const name = changes.name ?? firm.need("services", id).name;
      const told = telling(`changed the service ${name}`, changes.note);
      return describe(firm.edit("services", id, withTaxPercent(changes), told));
    },
  },
  "services.delete": {
    right: "services:delete",
    run: ({ firm }, { id }) => {
      firm.remove("services", id);
      return {};
    },
  },
  "services.getSchedule": {
    right: "services:view",
    run: ({ firm }, { serviceId }) => ({ overrides: firm.need("services", serviceId).schedule ?? [] }),
  },
  "services.saveSchedule": {
    right: "services:edit",
    run: ({ firm, clock }, { serviceId, overrides }) => {
      const service = firm.need("services", serviceId);
      const sent = new Map(overrides.map((override) => [override.periodKey, override]));
      const kept = (service.schedule ?? []).filter(({ periodKey }) => !sent.has(periodKey));
      const schedule = [...kept, ...[...sent.values()].filter(hasDay)].sort(byPeriod);
      const changes = { ...daysForGood(service, sent, clock.today()), schedule };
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
